import { stat } from 'node:fs/promises';
import { join, parse } from 'node:path';
import { removeFile } from '../replace_file';

function remove(file: string): void {
  try {
    removeFile(file);
  } catch (error) {
    console.warn('[downloads] half a file is left:', (error as Error).message);
  }
}

/** As many as the browser tries. */
const MOST = 100;

/** The chosen path, and those that the browser writes to while a file of the chosen name is still there. */
export function possiblePaths(chosen: string): string[] {
  const { dir, name, ext } = parse(chosen);
  return [chosen, ...Array.from({ length: MOST }, (_, n) => join(dir, `${name} (${n + 1})${ext}`))];
}

/**
 * A full disk ends a download in the middle, and what was written stays. Nobody tells under which name: it is the file
 * that was made since the download had `begun` and is smaller than the `whole`. All others are the user's.
 */
export async function removeHalfFile(chosen: string, whole: number, begun: number): Promise<void> {
  if (!chosen) return;
  const end = Date.now();
  for (const path of possiblePaths(chosen)) {
    const found = await stat(path).catch(() => undefined);
    // A server's clock may run ahead: a file of "later" is not this one. `end` has whole milliseconds alone.
    const isNew = found && found.birthtimeMs >= begun && Math.floor(found.birthtimeMs) <= end;
    if (isNew && found.isFile() && found.size < whole) remove(path);
  }
}
