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
    ['gold', 'other.json', undefined, { 'gold.json': 'new', 'other.json': 'old' }],
    ['gold 1.5', 'gold.json', undefined, { 'gold 1.5.json': 'new', 'gold.json': 'old' }],
    ['gold.txt', 'gold.json', undefined, { 'gold.txt': 'new', 'gold.json': 'old' }],
    ['gold', 'gold.json', true, { 'gold.json': 'new' }],
    ['gold', 'gold.json', false, { gold: 'new', 'gold.json': 'old' }],
  ];
  for (const [typed, there, answer, found] of cases) {
    const folder = mkdtempSync(join(home, 'my.files-'));
    writeFileSync(join(folder, there), 'old');
    writeFileSync(join(folder, typed), 'new');
    const asked: string[][] = [];
    await addMissingEnding(join(folder, typed), 'ulvren-config.json', async (...names) => {
      asked.push(names);
      return answer!;
    });
    assert.deepEqual(asked, answer === undefined ? [] : [['gold.json', 'gold']]);
    const left = readdirSync(folder).map((name) => [name, readFileSync(join(folder, name), 'utf8')]);
    assert.deepEqual(Object.fromEntries(left), found);
  }
});
