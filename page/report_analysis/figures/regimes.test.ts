import assert from 'node:assert/strict';
import { test } from 'node:test';
import { trades } from '../testing/sample_trades';
import type { Trade } from '../types';
import { pnlSeriesStats, regimes } from './regimes';

const moving = (moves: number[], pnl: (at: number) => number = () => 1) =>
  trades(moves.map((move, at) => ({ entry_price: 1.1, exit_price: 1.1 + move, pnl: pnl(at) })));

test('twenty different moves fall into four regimes of five', () => {
  const rows = regimes(
    moving(
      Array.from({ length: 20 }, (_, at) => at / 1000),
      (at) => (at < 5 ? 2 : at % 2 ? -1 : 1),
    ),
  );
  assert.deepEqual(
    rows.map(({ label, n, net }) => [label, n, net]),
    [
      ['Calm', 5, 10],
      ['Normal', 5, -1],
      ['Elevated', 5, 1],
      ['Extreme', 5, -1],
    ],
  );
  assert.deepEqual([rows[0]!.pf, rows[0]!.sharpe, rows[0]!.wr], [Number.POSITIVE_INFINITY, 0, 100]);
  assert.deepEqual([rows[1]!.pf, rows[1]!.avgWin, rows[1]!.avgLoss, rows[1]!.wr], [2 / 3, 1, 1, 40]);
});

test('equal moves are all calm, whatever the last digits of a price do', () => {
  const rows = regimes(moving(Array.from({ length: 60 }, (_, at) => (at % 2 ? 0.0007 : -0.0007))));
  assert.deepEqual(
    rows.map(({ n }) => n),
    [60, 0, 0, 0],
  );
  assert.deepEqual(rows[3], {
    label: 'Extreme',
    desc: '75th–100th',
    n: 0,
    net: 0,
    wr: 0,
    sharpe: 0,
    pf: 0,
    avgWin: 0,
    avgLoss: 0,
  });
});

const counts = (list: Partial<Trade>[]) => regimes(trades(list)).map(({ n, net }) => [n, net]);

test('a regime is what was known before the trade: its own move does not count, nor one that closed after it opened', () => {
  const calm = Array.from({ length: 40 }, () => ({ exit_price: 2001, pnl: 1 }));
  const bigWin = calm.with(20, { exit_price: 2100, pnl: 1000 });
  assert.deepEqual(counts(bigWin), [
    [21, 1020],
    [0, 0],
    [19, 19],
    [0, 0],
  ]);

  // A basket: opened together, closed one after the other, and each went further than the one before.
  const basket = Array.from({ length: 30 }, (_, at) => ({ exit_price: 2001 + at, pnl: 1 }));
  const together = basket.map((trade) => ({ ...trade, entry_time: '2024.01.01 00:00:00' }));
  assert.deepEqual(counts(together)[0], [30, 30]);
  assert.deepEqual(counts(basket)[0], [8, 8]);
});

test('a series: population deviation, nothing annualised', () => {
  assert.deepEqual(pnlSeriesStats([3, -1, 3, -1]), { net: 4, wr: 50, sharpe: 0.5 });
  assert.equal(pnlSeriesStats(Array(10).fill(0.1)).sharpe, 0);
});
