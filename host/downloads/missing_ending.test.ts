import assert from 'node:assert/strict';
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { addMissingEnding } from './missing_ending';

const home = mkdtempSync(join(tmpdir(), 'ending-'));
after(() => rmSync(home, { recursive: true }));

test('a name typed without its ending gets it, and no file is replaced without a question', async () => {
  const cases: [typed: string, there: string, answer: boolean | undefined, found: Record<string, string>][] = [
    ['gold', 'other.mp4', undefined, { 'gold.mp4': 'new', 'other.mp4': 'old' }],
    ['US30.cash', 'gold.mp4', undefined, { 'US30.cash.mp4': 'new', 'gold.mp4': 'old' }],
    ['gold.MP4', 'other.mp4', undefined, { 'gold.MP4': 'new', 'other.mp4': 'old' }],
    ['gold.txt', 'gold.mp4', undefined, { 'gold.txt': 'new', 'gold.mp4': 'old' }],
    ['gold', 'gold.mp4', true, { 'gold.mp4': 'new' }],
    ['gold', 'gold.mp4', false, { 'gold (1).mp4': 'new', 'gold.mp4': 'old' }],
  ];
  for (const [typed, there, answer, found] of cases) {
    const folder = mkdtempSync(join(home, 'my.files-'));
    writeFileSync(join(folder, there), 'old');
    writeFileSync(join(folder, typed), 'new');
    const asked: string[][] = [];
    await addMissingEnding(join(folder, typed), 'tour.mp4', async (...names) => {
      asked.push(names);
      return answer!;
    });
    assert.deepEqual(asked, answer === undefined ? [] : [['gold.mp4', 'gold (1).mp4']]);
    const left = readdirSync(folder).map((name) => [name, readFileSync(join(folder, name), 'utf8')]);
    assert.deepEqual(Object.fromEntries(left), found);
  }
});

test('a name that another file takes while the question is open stays that file’s', async () => {
  const folder = mkdtempSync(join(home, 'taken-'));
  const write = (name: string, text: string) => writeFileSync(join(folder, name), text);
  write('gold.mp4', 'old');
  write('gold', 'new');
  await addMissingEnding(join(folder, 'gold'), 'tour.mp4', async (_name, free) => {
    write(free, 'meanwhile');
    return false;
  });
  const read = (name: string) => readFileSync(join(folder, name), 'utf8');
  assert.deepEqual(['gold.mp4', 'gold (1).mp4', 'gold (2).mp4'].map(read), ['old', 'meanwhile', 'new']);
});
