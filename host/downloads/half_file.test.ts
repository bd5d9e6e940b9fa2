import assert from 'node:assert/strict';
import { mkdtempSync, readdirSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { removeHalfFile } from './half_file';

const folder = mkdtempSync(join(tmpdir(), 'half-'));
after(() => rmSync(folder, { recursive: true }));

/** When the last of them was made. */
function write(content: string, ...names: string[]): number {
  for (const name of names) writeFileSync(join(folder, name), content);
  return statSync(join(folder, names.at(-1)!)).birthtimeMs;
}

test('of a broken download goes what it has written, under whatever name, and no other file', async () => {
  const earlier = ['v7.set', 'v7 (2).set'];
  const before = write('old', ...earlier);
  let begun = before;
  // The clock of a disk moves in steps of some milliseconds.
  for (let n = 0; begun === before; n++) begun = write('', `clock ${n}`);
  const others = ['v7 (3).set.bak', 'v7 (1).json', 'v7 (1) of mine.set'];
  write('new', ...others);
  write('whole', 'v7 (4).set');
  write('half', 'v7 (1).set', 'v6.set');
  for (const chosen of ['v7.set', 'v6.set']) await removeHalfFile(join(folder, chosen), 5, begun);
  const left = readdirSync(folder).filter((name) => !name.startsWith('clock'));
  assert.deepEqual(left.sort(), [...earlier, ...others, 'v7 (4).set'].sort());
});
