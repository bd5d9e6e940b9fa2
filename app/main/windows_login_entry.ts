import type { App } from 'electron';

/** Under this name Windows has known the entry from the first version on. */
export const LOGIN_ENTRY_NAME = 'electron.app.QV-Roruduzev';

interface Entry {
  on: boolean;
  isChosen: boolean;
  program: string;
  /** Where the program was when it wrote the entry. */
  earlier?: string;
  args: string[];
}

/**
 * Writes the entry at every start, since the program may have moved. If the user has switched it off in Windows' own
 * list, it stays off until he switches the start on here.
 */
export function setWindowsEntry(
  app: Pick<App, 'getLoginItemSettings' | 'setLoginItemSettings'>,
  { on, isChosen, program, earlier = program, args }: Entry,
): void {
  // Without quotes Windows takes the path up to its first blank for the program.
  const path = `"${program}"`;
  // Electron finds an entry only by what it would start, and earlier versions wrote it without quotes.
  const known = [path, `"${earlier}"`, program];
  const entries = known.flatMap((start) => app.getLoginItemSettings({ path: start, args }).launchItems);
  const isSwitchedOff = entries.some(({ name, enabled }) => name === LOGIN_ENTRY_NAME && !enabled);
  const enabled = isChosen || !isSwitchedOff;
  app.setLoginItemSettings({ openAtLogin: on, name: LOGIN_ENTRY_NAME, path, args, enabled });
}
