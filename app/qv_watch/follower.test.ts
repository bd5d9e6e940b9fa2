import assert from 'node:assert/strict';
import { appendFileSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { dayFiles, logFolder } from './day_files';
import { Follower } from './follower';

const home = mkdtempSync(join(tmpdir(), 'follower-'));
after(() => rmSync(home, { recursive: true }));

const utf16 = (text: string): Buffer => Buffer.from(text, 'utf16le');

test('lines come whole and once, however their bytes arrive', () => {
  const cases: ['experts' | 'engine', Buffer][] = [
    ['experts', utf16('\uFEFFDémarrage — 📈\r\n\r\nsecond\nthird\r\n')],
    ['experts', utf16('12 without a mark: 📈\r\nsecond\r\nthird\r\n')],
    ['experts', Buffer.from('Démarrage — 📈\r\nsecond\nthird\n')],
    ['engine', Buffer.from('time;Zoë — 📈\nsecond\nthird\n')],
  ];
  for (const [n, [kind, bytes]] of cases.entries())
    for (const step of [1, 3, 7, bytes.length]) {
      const file = join(home, `${n}-${step}.log`);
      const follower = new Follower(kind, file);
      assert.equal(follower.read(), null, 'there is no file yet');
      writeFileSync(file, '');
      const lines: string[] = [];
      for (let at = 0; at < bytes.length; at += step) {
        appendFileSync(file, bytes.subarray(at, at + step));
        lines.push(...follower.read()!);
      }
      assert.match(lines.join('|'), /^[^\uFEFF\uFFFD|]*📈\|second\|third$/u, `${kind} ${n}, ${step} bytes at a time`);
      assert.deepEqual(follower.read(), []);
    }
});

test('a file that was emptied is read from its start, in its new encoding', () => {
  const file = join(home, 'emptied.log');
  writeFileSync(file, utf16('\uFEFFa first line\r\nand half a'));
  const follower = new Follower('journal', file);
  assert.deepEqual(follower.read(), ['a first line']);
  writeFileSync(file, 'anew\n');
  assert.deepEqual(follower.read(), ['anew']);
});

test('a long file starts near its end, with a whole line, and comes in parts', () => {
  const file = join(home, 'long.log');
  const lines = Array.from({ length: 200_000 }, (_, n) => `line ${n} ${'é'.repeat(n % 30)}`);
  writeFileSync(file, utf16(`\uFEFF${lines.join('\r\n')}\r\n`));
  const follower = new Follower('experts', file);
  follower.seekTail(5_000_001);
  const parts = [follower.read()!];
  parts.push(follower.read()!, follower.read()!);
  assert.deepEqual(
    parts.map((part) => part.length > 0),
    [true, true, false],
  );
  const read = parts.flat();
  assert.deepEqual(read, lines.slice(-read.length));
});

test('a decision log names its newest whole row before it was read so far', () => {
  const file = join(home, 'trend.csv');
  writeFileSync(file, `ts\n${'an old row\n'.repeat(1000)}the newest row\nhalf a`);
  const follower = new Follower('engine', file);
  assert.equal(follower.newest()?.line, 'the newest row');
  assert.equal(new Follower('engine', join(home, 'gone.csv')).newest(), undefined);
});

test('day logs are found in any letter case, the newest first', () => {
  const terminal = { id: '', label: '', dir: home, mql5: join(home, 'MQL5') };
  for (const folder of ['logs', 'MQL5/LOGS']) mkdirSync(join(home, folder), { recursive: true });
  assert.equal(logFolder(terminal, 'journal'), join(home, 'logs'));
  const experts = logFolder(terminal, 'experts');
  assert.equal(experts, join(home, 'MQL5/LOGS'));
  for (const name of ['20251231.log', '20260101.LOG', 'metaeditor.log', '20260102.log.bak'])
    writeFileSync(join(experts, name), '');
  assert.deepEqual(dayFiles(experts), ['20260101.LOG', '20251231.log']);
  assert.deepEqual(dayFiles(join(home, 'nowhere')), []);
});
