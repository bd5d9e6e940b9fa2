import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { LaunchItems, LoginItemSettings, Settings } from 'electron';
import { LOGIN_ENTRY_NAME, setWindowsEntry } from './windows_login_entry';

/** What Windows starts for a command: without quotes, the path ends at its first blank. */
const programOf = (command: string): string => {
  const [, quoted, plain] = command.match(/^"([^"]*)"|^(\S*)/)!;
  return quoted ?? plain!;
};

/** Windows' registry as Electron reads and writes it: entries are found by the program that they start. */
function computer(start: Record<string, { command: string; enabled: boolean }>) {
  const entries = new Map(Object.entries(start));
  return {
    entries,
    getLoginItemSettings({ path = '' } = {}) {
      const found = [...entries].filter(([, { command }]) => programOf(command) === programOf(path));
      const launchItems = found.map(([name, { enabled }]) => ({ name, enabled }) as LaunchItems);
      return { launchItems } as LoginItemSettings;
    },
    setLoginItemSettings({ openAtLogin, name = '', path, args = [], enabled = true }: Settings) {
      if (openAtLogin) entries.set(name, { command: [path, ...args].join(' '), enabled });
      else entries.delete(name);
    },
  };
}

test('the entry starts the program from any folder, and what is switched off in Windows stays off', () => {
  const program = 'C:\\Users\\Jörg Müller\\QV\\QV.exe';
  const args = ['--qv-agent'];
  const quoted = `"${program}" --qv-agent`;
  const other = { command: 'C:\\Users\\Jörg Other\\x.exe', enabled: false };
  const earlier = (enabled: boolean) => ({ command: `${program} --qv-agent`, enabled });
  const present = (enabled: boolean) => ({ command: quoted, enabled });
  const moved = 'D:\\Old place\\QV.exe';
  const cases: [name: string, before: object | undefined, isChosen: boolean, enabled: boolean][] = [
    ['none yet', undefined, false, true],
    ['an earlier version’s', earlier(true), false, true],
    ['an earlier version’s, switched off', earlier(false), false, false],
    ['switched off', present(false), false, false],
    ['switched off, before the program moved', { command: `"${moved}" --qv-agent`, enabled: false }, false, false],
    ['switched on again in the application', present(false), true, true],
  ];
  for (const [name, before, isChosen, enabled] of cases) {
    const windows = computer({ other, ...(before && { [LOGIN_ENTRY_NAME]: before as typeof other }) });
    setWindowsEntry(windows, { on: true, isChosen, program, earlier: moved, args });
    assert.deepEqual(windows.entries.get(LOGIN_ENTRY_NAME), { command: quoted, enabled }, name);
    setWindowsEntry(windows, { on: false, isChosen: false, program, args });
    assert.deepEqual([...windows.entries], [['other', other]], name);
  }
});
