import type { App } from 'electron';

/** Under this name Windows has known the entry from the first version on. */
export const LOGIN_ENTRY_NAME = 'electron.app.QV-Roruduzev';

interface Entry {
  on: boolean;
  isChosen: boolean;
  program: string;
  args: string[];
}

/** Written at every start, since the program may have moved. What is switched off in Windows' own list stays off. */
export function setWindowsEntry(
  app: Pick<App, 'getLoginItemSettings' | 'setLoginItemSettings'>,
  { on, isChosen, program, args }: Entry,
): void {
  // Without quotes Windows takes the path up to its first blank for the program.
  const path = `"${program}"`;
  // Earlier versions wrote it without, and Electron finds an entry only by what it would start.
  const entries = [path, program].flatMap((known) => app.getLoginItemSettings({ path: known, args }).launchItems);
  const isSwitchedOff = entries.some(({ name, enabled }) => name === LOGIN_ENTRY_NAME && !enabled);
  const enabled = isChosen || !isSwitchedOff;
  app.setLoginItemSettings({ openAtLogin: on, name: LOGIN_ENTRY_NAME, path, args, enabled });
}
