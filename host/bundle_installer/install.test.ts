import assert from 'node:assert/strict';
import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, relative } from 'node:path';
import { after, test } from 'node:test';
import { makeTerminal } from '../../tools/terminal/data_folder';
import { zip } from '../../tools/zip';
import { findTerminals } from '../terminal_discovery/search';
import { failing } from '../testing/refusals';
import { install } from './install';

const root = mkdtempSync(join(tmpdir(), 'installer-'));
after(() => rmSync(root, { recursive: true }));

function newTerminal() {
  const home = mkdtempSync(join(root, 'home-'));
  const dir = makeTerminal(home, '', 'Terminal');
  const files = (folder: string): string[] =>
    readdirSync(folder, { withFileTypes: true }).flatMap((entry) => {
      const path = join(folder, entry.name);
      return entry.isDirectory() ? files(path) : [relative(home, path).replaceAll('\\', '/')];
    });
  const before = files(home);
  const [terminal] = findTerminals({ platform: 'linux', home, env: {} }, [dir]);
  return {
    install: (bundle: Buffer) => install(terminal!, bundle),
    read: (file: string) => readFileSync(join(dir, 'MQL5', file)),
    /** All new files below the home folder, not only those in the terminal. */
    added: () => files(home).filter((file) => !before.includes(file)),
  };
}

const PRESET = `; a comment
# another
InpRisk=1.5||0.5||0.1||3||N\r
  InpName = two words
InpText=a=b
1abc=2
no value
InpEmpty=
`;
const bundle = (name: string, engine = 'engine') =>
  zip({ [`${name}.ex5`]: engine, [`${name}.set`]: PRESET, [`${name}.manifest.json`]: '{"build_uid":"U-1"}' });

test('engine, preset, manifest and template arrive in the terminal, and replaced files stay', () => {
  const { install, read, added } = newTerminal();
  const result = install(bundle('My EA (v2)[a]'));
  assert.ok(result.ok);
  assert.deepEqual(
    [result.ex5, result.navigator, result.template, result.terminal.label],
    ['My EA (v2)[a].ex5', 'Expert Advisors › QV-Roruduzev › My EA (v2)[a]', 'QV-Roruduzev My EA (v2)[a]', 'Terminal'],
  );
  // The engine after all that belongs to it: the installation may break off.
  const places = [
    'Presets/My EA (v2)[a].set',
    'Files/QV-Roruduzev/My EA (v2)[a].manifest.json',
    'Experts/QV-Roruduzev/My EA (v2)[a].ex5',
    'Profiles/Templates/QV-Roruduzev My EA (v2)[a].tpl',
  ];
  assert.deepEqual(
    result.written.map((file) => file.replaceAll('\\', '/').split('/MQL5/')[1]),
    places,
  );
  assert.deepEqual(added().sort(), places.map((place) => `Terminal/MQL5/${place}`).sort());

  const template = read(places[3]!).toString('utf16le');
  assert.match(template, /^\uFEFF<chart>\r\nid=0\r\n.*\r\nwindows_total=1\r\n\r\n<expert>\r\n/s);
  const expert = template.slice(template.indexOf('<expert>'), template.indexOf('</expert>'));
  assert.deepEqual(expert.split('\r\n').slice(1), [
    'name=My EA (v2)[a]',
    'path=Experts\\QV-Roruduzev\\My EA (v2)[a].ex5',
    'expertmode=1',
    '<inputs>',
    'InpRisk=1.5',
    'InpName=two words',
    'InpText=a=b',
    'InpEmpty=',
    '</inputs>',
    '',
  ]);
  assert.match(template, /<\/expert>\r\n\r\n<window>\r\n.*<\/window>\r\n<\/chart>\r\n$/s);

  install(bundle('My EA (v2)[a]', 'newer'));
  assert.equal(read(places[2]!).toString(), 'newer');
  const kept = added().filter((file) => /\.bak-\d{14}$/.test(file));
  assert.equal(kept.length, 4);
  const engine = kept.find((file) => file.includes('.ex5'))!;
  assert.equal(read(engine.split('/MQL5/')[1]!).toString(), 'engine');
});

test('an engine that another program holds open stays, with the files that belong to it', () => {
  const { install, read, added } = newTerminal();
  install(bundle('X'));
  const before = added();
  const texts = () => before.map((file) => read(file.split('/MQL5/')[1]!).toString());
  const old = texts();
  const newer = zip({ 'X.ex5': 'newer', 'X.set': 'InpRisk=9', 'X.manifest.json': '{}', 'X.txt': 'first of its kind' });
  const held = (...names: string[]) =>
    failing('renameSync', (from: string) => names.some((name) => from.includes(name)), 'EBUSY');

  const release = held('X.ex5');
  const result = install(newer);
  release();
  assert.deepEqual(result, {
    ok: false,
    error: 'another program has X.ex5 open, so nothing was changed (refused)',
    held: true,
  });
  assert.deepEqual([added(), texts()], [before, old]);

  const releaseBoth = held('X.ex5', 'X.set.bak-');
  const worse = install(newer);
  releaseBoth();
  assert.match('error' in worse ? worse.error : '', /^another .* open, and X\.set could not be put back \(refused\)$/);
  assert.ok(install(newer).ok);
  assert.equal(read('Experts/QV-Roruduzev/X.ex5').toString(), 'newer');
});

test('whatever the entries are called, nothing is written beside the terminal’s own folders', () => {
  const long = 'x'.repeat(130);
  const { install, added } = newTerminal();
  const result = install(
    zip({
      '../../../up.ex5': 'engine',
      'folder/': '',
      'folder/a\\..\\b.ex5': 'engine',
      'C:\\Windows\\x.dll': '',
      '/etc/passwd': '',
      [`${long}.ex5`]: 'cut before its ending',
      'naïve\n$(x).txt': '',
      'Conservative.ex5': 'engine',
      'AUX_gold.ex5': 'engine',
      [`${'y'.repeat(119)} .set`]: 'cut behind the blank',
    }),
  );
  assert.ok(result.ok);
  assert.equal(result.template, null, 'there is no preset');
  assert.deepEqual(added().sort(), [
    'Terminal/MQL5/Experts/QV-Roruduzev/AUX_gold.ex5',
    'Terminal/MQL5/Experts/QV-Roruduzev/Conservative.ex5',
    'Terminal/MQL5/Experts/QV-Roruduzev/a_.._b.ex5',
    'Terminal/MQL5/Experts/QV-Roruduzev/up.ex5',
    'Terminal/MQL5/Files/QV-Roruduzev/C__Windows_x.dll',
    'Terminal/MQL5/Files/QV-Roruduzev/na_ve__(x).txt',
    'Terminal/MQL5/Files/QV-Roruduzev/passwd',
    `Terminal/MQL5/Files/QV-Roruduzev/${long.slice(10)}`,
    `Terminal/MQL5/Files/QV-Roruduzev/${'y'.repeat(119)}`,
  ]);
  const reserved = ['CON.ex5', 'aux.ex5', 'nul', 'Com1.tar.set', 'PRN .ex5', 'X.ex5.', 'X.ex5 ', `${'.'.repeat(130)}x`];
  for (const name of ['..', '.', 'a/..', ' . ', ...reserved]) {
    const other = newTerminal();
    const refused = other.install(zip({ 'x.ex5': 'engine', [name]: 'a file' }));
    assert.match('error' in refused ? refused.error : '', /without a usable name/);
    assert.deepEqual(other.added(), []);
  }
});

test('a damaged bundle says what is wrong with it and writes nothing', () => {
  const good = bundle('X');
  const change = (act: (copy: Buffer) => void) => {
    const copy = Buffer.from(good);
    act(copy);
    return copy;
  };
  const directory = good.indexOf('PK\x01\x02');
  const third = Buffer.alloc(22 * 1024 * 1024);
  const cases: [Buffer, string | RegExp][] = [
    [good.subarray(0, 63), 'empty bundle'],
    [Buffer.alloc(100), 'bundle is not a zip'],
    [good.subarray(0, -30), 'bundle is not a zip'],
    [good.subarray(100), /bad central directory|cut off/],
    [change((copy) => copy.writeUInt8(0, directory)), 'bad central directory'],
    [change((copy) => copy.writeUInt8(0, 0)), 'bad local header'],
    [change((copy) => copy.writeUInt16LE(12, directory + 10)), 'unsupported zip method 12'],
    [change((copy) => copy.writeUInt32LE(5, directory + 24)), 'bundle entry size mismatch: X.ex5'],
    [change((copy) => copy.writeUInt32LE(7, directory + 24)), 'bundle entry size mismatch: X.ex5'],
    [change((copy) => copy.writeUInt32LE(1e9, directory + 24)), 'bundle too large'],
    [zip({ 'X.ex5': 'engine', a: third, b: third, c: third }), 'bundle too large'],
    [zip({ 'X.ex5': '', 'X.set': PRESET }), 'X.ex5 is empty'],
    [change((copy) => copy.writeUInt32LE(1, directory + 16)), 'bundle entry damaged: X.ex5'],
    [change((copy) => copy.writeUInt32LE(1e9, directory + 20)), 'bundle is cut off'],
    [change((copy) => copy.writeUInt32LE(1e9, directory + 42)), 'bundle is cut off'],
  ];
  for (const [damaged, message] of cases) {
    const { install, added } = newTerminal();
    const result = install(damaged);
    assert.ok(!result.ok && result.damaged, String(message));
    assert.match(result.error, new RegExp(message));
    assert.deepEqual(added(), []);
  }

  const { install } = newTerminal();
  for (const field of [16, 24]) {
    const undeclared = change((copy) => copy.writeUInt32LE(0, directory + field));
    assert.ok(install(undeclared).ok, 'an entry may leave its checksum and its size open');
  }
  const without = install(zip({ 'X.set': PRESET, 'X.manifest.json': '{}' }));
  assert.deepEqual(
    [without.ok, 'error' in without && without.error, without.written?.length],
    [false, 'no .ex5 in the bundle', 2],
  );
});
