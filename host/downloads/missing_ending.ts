import { existsSync, renameSync } from 'node:fs';
import { basename, extname } from 'node:path';
import { patiently } from '../held_files';

/** "Gold 1.5" has none. */
const HAS_ENDING = /\.[a-z]\w*$/i;

/**
 * The dialog saves under the name that is typed. Without the ending of the name that was `offered`, a file would not be
 * listed where the page opens such files. One that has the whole name already stays, unless it `mayGo`.
 */
export async function addMissingEnding(
  saved: string,
  offered: string,
  mayGo: (name: string, typed: string) => Promise<boolean>,
): Promise<void> {
  if (!saved || HAS_ENDING.test(saved)) return;
  const whole = saved + extname(offered);
  if (existsSync(whole) && !(await mayGo(basename(whole), basename(saved)))) return;
  patiently(() => renameSync(saved, whole));
}
