import assert from 'node:assert/strict';
import { test } from 'node:test';
import { kindRows } from './kind_rows';
import { findStretches } from './stretches';
import { addLine, mainChart, newTally } from './tally';

const DAY = '2026.01.05';
const at = (time: string): number => Date.parse(`2026-01-05T${time}Z`);

/** Lines as "10:00:00 message", written by an engine on its chart. */
function read(lines: string[]) {
  const tally = newTally();
  for (const line of lines)
    addLine(tally, `AB\t0\t${line.slice(0, 8)}.000\tGold(1) (US30.cash,M5)\t${line.slice(9)}`, DAY);
  return tally;
}

const rowsOf = (lines: string[], category: Parameters<typeof kindRows>[1]) =>
  kindRows(read(lines), category).map(({ label, count, isTrouble, details }) =>
    [label, count, isTrouble && 'trouble', ...details.flat()].filter((part) => part !== false).join(' '),
  );

test('each category lists what happened, with the engine’s own counts', () => {
  const failed = (code: number) => `10:00:00 ORDER FAILED: ${code}`;
  assert.deepEqual(
    rowsOf([failed(10018), failed(10018), failed(10004), '10:00:00 ORDER FAILED: no price'], 'execution'),
    ['Order failed — market closed 2 trouble', 'Order failed — requote 1 trouble', 'Order failed 1 trouble'],
  );
  const opened = (book: number, side = 'BUY') => `10:00:00 PF [S${book}] ${side} 0.10 lots`;
  const books = [1, 2, 3, 4, 5, 6, 7, 8].map((book) => opened(book));
  assert.equal(rowsOf(books, 'entries').length, 8);
  assert.deepEqual(rowsOf([...books, opened(9), opened(9), '10:00:00 BUY OPENED #7'], 'entries'), [
    'Book opened a trade 10 S9 BUY 2 S1 BUY 1 S2 BUY 1 S3 BUY 1 S4 BUY 1',
    'Trade opened — BUY 1',
  ]);
  const summary = '10:00:00 V4EN SUMMARY placed=3 gov=12 view=0';
  assert.deepEqual(rowsOf([summary, summary], 'gates'), ['Blocked: governor 24', 'Blocked: market view 0']);
  assert.deepEqual(rowsOf([summary], 'entries'), ['Trades placed 3']);
});

test('the log tells which engine ran, from when to when, and which lines nobody knows', () => {
  const tally = read([
    '10:00:00 [W4] sizing OK: lot 0.10 risks $12 = 1.2%',
    '11:00:00 QV_GP Portfolio EA | Magic 7001234 | build QV7-ABC123',
    '12:00:00 basket 591 score=-0.5',
    '13:00:00 basket 592 score=7',
  ]);
  const { run, groups, total, unknown, from, to } = tally;
  assert.equal(mainChart(tally), 'Gold(1) (US30.cash,M5)');
  assert.deepEqual([run.sizing, run.magic, run.build], ['0.10 lot, $12 (1.2%) per stop-out', '7001234', 'QV7-ABC123']);
  assert.deepEqual([total, unknown, from, to], [4, 2, at('10:00:00'), at('13:00:00')]);
  assert.deepEqual(
    [...groups.values()].map(({ count, first }) => [count, first.text]),
    [[2, 'basket 591 score=-0.5']],
  );
});

test('of a copied tester journal only simulated times count', () => {
  const tally = newTally();
  addLine(tally, '2026.08.14 14:37:21.837\tCore 1\tinitial deposit 12.00 USD');
  addLine(tally, '2026.08.14 14:37:21.837\tCore 1\t2024.02.08 15:55:12   stop loss triggered #2');
  assert.deepEqual([tally.from, tally.to], Array(2).fill(Date.parse('2024-02-08T15:55:12Z')));
});

test('a stretch without a trade lasts at least four hours and tells what was printed in it', () => {
  const gate = 'PF DAILY LOSS CAP';
  const tally = read(['00:00:00 x', `02:00:00 ${gate}`, `03:00:00 ${gate}`, '04:00:00 BUY OPENED #7', '12:00:00 x']);
  const stretches = findStretches(tally, [at('07:54:00'), at('04:00:00'), at('23:00:00')]);
  assert.deepEqual(
    stretches.map(({ from, to, kinds }) => [from, to, kinds.join()]),
    [
      [at('07:54:00'), at('12:00:00'), ''],
      [at('00:00:00'), at('04:00:00'), 'Daily loss cap — waiting for next day,2,Trade opened (BUY),1'],
    ],
  );
});
