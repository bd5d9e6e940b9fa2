import assert from 'node:assert/strict';
import { chmodSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { hooks } from './hooks';
import { removeFile, replaceFile, replaceKeepingBackup, setAside } from './replace_file';
import { keepStore, readStore, writeStore } from './store';
import { failing, first } from './testing/refusals';

const home = mkdtempSync(join(tmpdir(), 'files-'));
after(() => rmSync(home, { recursive: true }));

const contents = (folder: string) =>
  Object.fromEntries(
    readdirSync(folder)
      .sort()
      .map((name) => [name.replace(/\d{14}/, 'TIME'), readFileSync(join(folder, name), 'utf8')]),
  );

test('every replaced file is kept, also when several are replaced within a second', () => {
  const folder = join(home, 'terminal/Experts');
  const file = join(folder, 'X.ex5');
  for (const version of ['1', '2', '3', '4']) replaceKeepingBackup(file, version);
  const names = readdirSync(folder).sort();
  assert.match(names.join(' '), /^X\.ex5( X\.ex5\.bak-\d{14}(-\d)?){3}$/);
  assert.deepEqual(
    names.map((name) => readFileSync(join(folder, name), 'utf8')),
    ['4', '1', '2', '3'],
  );
});

test('a process that ends between any two steps leaves the old file or the new one', () => {
  const folder = join(home, 'ended');
  const file = join(folder, 'X.ex5');
  replaceKeepingBackup(file, 'old');
  const found: unknown[] = [];
  const look = () => void found.push(readFileSync(file, 'utf8'));
  const mend = (['writeFileSync', 'copyFileSync', 'renameSync', 'unlinkSync'] as const).map((operation) =>
    failing(operation, () => {
      look();
      return false;
    }),
  );
  try {
    replaceKeepingBackup(file, 'new');
  } finally {
    for (const restore of mend) restore();
  }
  look();
  assert.deepEqual([...new Set(found)], ['old', 'new']);
});

test('whatever fails, the old file stays or comes back, and nothing half-written is left', () => {
  const toBackup = (from: string, to: string) => !from.endsWith('.part') || to.includes('.bak-');
  const intoPlace = (from: string, to: string) => !toBackup(from, to);
  const replaced = { 'X.ex5': 'new', 'X.ex5.bak-TIME': 'old' };
  const cases: [string, (() => () => void)[], object | Error][] = [
    ['the disk is full', [() => failing('writeFileSync', () => true)], new Error()],
    ['the old file cannot be copied', [() => failing('copyFileSync', () => true)], replaced],
    [
      'the old file is held open, and must be moved away first',
      [() => failing('renameSync', first(1, intoPlace))],
      replaced,
    ],
    ['the new file cannot be moved in', [() => failing('renameSync', intoPlace)], new Error()],
    [
      'it can neither be moved nor copied',
      [() => failing('renameSync', toBackup), () => failing('copyFileSync', () => true)],
      new Error(),
    ],
    ['nothing can be moved', [() => failing('renameSync', () => true)], new Error()],
  ];
  for (const [name, faults, expected] of cases) {
    const folder = join(home, name);
    mkdirSync(folder);
    writeFileSync(join(folder, 'X.ex5'), 'old');
    const mend = faults.map((fault) => fault());
    const write = () => replaceKeepingBackup(join(folder, 'X.ex5'), 'new');
    try {
      if (expected instanceof Error) assert.throws(write, { message: 'refused' }, name);
      else write();
    } finally {
      for (const restore of mend.reverse()) restore();
    }
    assert.deepEqual(contents(folder), expected instanceof Error ? { 'X.ex5': 'old' } : expected, name);
  }
});

test('a file that another program holds for a moment is no failure', () => {
  const file = join(home, 'held.json');
  const steps: [Parameters<typeof failing>[0], () => void][] = [
    ['writeFileSync', () => replaceFile(file, '["new"]')],
    ['renameSync', () => replaceFile(file, '["new"]')],
    ['readFileSync', () => assert.deepEqual(readStore(file, []), ['old'])],
    ['renameSync', () => setAside(file)],
    ['unlinkSync', () => removeFile(file)],
  ];
  const refusals: [code: string, platform: NodeJS.Platform, isForGood: boolean][] = [
    ['EBUSY', 'linux', false],
    ['EPERM', 'linux', true],
    ['EACCES', 'darwin', true],
    ['EPERM', 'win32', false],
    ['EACCES', 'win32', false],
  ];
  const { platform: own } = process;
  for (const [code, platform, isForGood] of refusals)
    for (const [operation, act] of steps) {
      writeFileSync(file, '["old"]');
      Object.defineProperty(process, 'platform', { value: platform });
      const mend = failing(
        operation,
        first(3, (path) => path.startsWith(file)),
        code,
      );
      try {
        if (isForGood) assert.throws(act, `${operation} ${code} ${platform}`);
        else act();
      } finally {
        mend();
        Object.defineProperty(process, 'platform', { value: own });
      }
    }
});

test('a file that is held for good is waited for once, not at each further attempt', () => {
  const file = join(home, 'for good.json');
  writeFileSync(file, 'old');
  let tries = 0;
  const mend = failing('renameSync', () => ++tries > 0, 'EBUSY');
  const counts = [1, 2, 3].map(() => {
    tries = 0;
    assert.throws(() => replaceFile(file, 'new'), { code: 'EBUSY' });
    return tries;
  });
  mend();
  assert.deepEqual([readFileSync(file, 'utf8'), counts], ['old', [51, 6, 6]]);
});

test('a read-only file is replaced on Windows as elsewhere', () => {
  const file = join(home, 'read-only.set');
  const { platform: own } = process;
  for (const replace of [replaceFile, replaceKeepingBackup]) {
    writeFileSync(file, 'old');
    chmodSync(file, 0o444);
    Object.defineProperty(process, 'platform', { value: 'win32' });
    const mend = failing('renameSync', (_from, to) => to === file && !(statSync(file).mode & 0o200), 'EPERM');
    try {
      replace(file, 'new');
    } finally {
      mend();
      Object.defineProperty(process, 'platform', { value: own });
    }
    assert.equal(readFileSync(file, 'utf8'), 'new');
  }
});

test('a store that cannot be read counts as empty, is kept, and the trader hears of it once', () => {
  const folder = join(home, 'stores');
  const file = join(folder, 'list.json');
  const told: string[] = [];
  hooks.__qvTell = (message) => void told.push(message);
  const read = () => readStore<string[]>(file, [], 'Your list is gone.');
  assert.deepEqual(read(), []);
  writeStore(file, ['one']);
  writeStore(file, ['one', 'two']);
  assert.deepEqual(contents(folder), { 'list.json': '[\n "one",\n "two"\n]' });
  assert.deepEqual([read(), told], [['one', 'two'], []]);
  for (const damaged of ['["one", "tw', 'null', '{"a": 1}', '']) {
    writeFileSync(file, damaged);
    assert.deepEqual([read(), read()], [[], []]);
    assert.deepEqual(told.splice(0), ['Your list is gone.']);
    writeStore(file, ['new']);
    assert.deepEqual(contents(folder), { 'list.json': '[\n "new"\n]', 'list.json.bak-TIME': damaged });
    for (const name of readdirSync(folder)) rmSync(join(folder, name));
  }

  // Another program may hold it, and it could be read again before it is written.
  writeStore(file, ['held']);
  const mend = failing('readFileSync', () => true, 'EACCES');
  assert.deepEqual(read(), []);
  mend();
  writeStore(file, ['new']);
  assert.deepEqual(contents(folder), { 'list.json': '[\n "new"\n]', 'list.json.bak-TIME': '[\n "held"\n]' });
  assert.deepEqual(told.splice(0), ['Your list is gone.']);

  const unlock = failing('writeFileSync', () => true);
  assert.equal(keepStore(file, ['newer'], 'Your list'), false);
  unlock();
  assert.match(told.join(), /^Your list could not be saved\./);
  assert.deepEqual(readStore(file, []), ['new']);
});
