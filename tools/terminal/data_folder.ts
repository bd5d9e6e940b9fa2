import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

/** Where a terminal keeps the data of all installations, below the user's home. Outside Windows it runs under Wine. */
const TERMINALS = 'AppData/Roaming/MetaQuotes/Terminal';
export const terminalsIn = (home: string, platform = process.platform): string =>
  platform === 'win32' ? join(home, TERMINALS) : join(home, '.wine/drive_c/users/trader', TERMINALS);

/** Folders that MetaTrader 5 makes at its first start. */
const FOLDERS = [
  'config',
  'logs',
  'MQL5/Experts',
  'MQL5/Files',
  'MQL5/Logs',
  'MQL5/Presets',
  'MQL5/Profiles/Charts/Default',
  'MQL5/Profiles/Templates',
];

/** In UTF-16 with its mark, as the terminal writes its texts. */
const utf16 = (text: string): Buffer => Buffer.from(`\uFEFF${text}`, 'utf16le');

/**
 * Makes the data folder of a terminal that has been started once, for tests and for trying by hand. Without the name of
 * an installation it is a portable one.
 */
export function makeTerminal(parent: string, installation = 'MetaTrader 5', name = 'D0E8209F77C8CF37AD8BF550E51FF075') {
  const folder = join(parent, name);
  for (const part of FOLDERS) mkdirSync(join(folder, part), { recursive: true });
  if (installation) writeFileSync(join(folder, 'origin.txt'), utf16(`C:\\Program Files\\${installation}`));
  writeFileSync(join(folder, 'config/common.ini'), utf16('[Charts]\r\nProfileLast=Default\r\n'));
  return folder;
}
