import assert from 'node:assert/strict';
import { test } from 'node:test';
import { results, trades } from '../testing/sample_trades';
import { type AdvancedMetrics, advancedMetrics } from './advanced';

const cases: [number[], Partial<AdvancedMetrics>][] = [
  [
    [100, -50, 100],
    {
      ddSeries: [0, 50, 0],
      ulcer: 28.87,
      sortino: 1,
      recoveryFactor: 3,
      expectancy: 50,
      tailRatio: 2,
      avgR: 1,
      maxWinStreak: 1,
      maxLossStreak: 1,
    },
  ],
  // The highest result so far counts as 1 at least, and as nothing while it is exactly 0.
  [[0.5, -10], { ddSeries: [0, 1000] }],
  [[0, -50], { ddSeries: [0, 0], ulcer: 0, recoveryFactor: -1 }],
  [[10, 10, 10], { sortino: 0, avgR: 10, tailRatio: Infinity, recoveryFactor: Infinity }],
  [[-10, -10, -10], { sortino: -1, avgR: -1, ddSeries: [0, 100, 200], ulcer: 129.1, recoveryFactor: -1.5 }],
  [[5, 0, 5, -1], { maxWinStreak: 2 }],
  [[-5], { tailRatio: 1, spanDays: 1 }],
];
for (const [list, expected] of cases)
  test(`advanced metrics of ${list.join(', ')}`, () => {
    const found = advancedMetrics(results(...list), 10000)!;
    for (const [key, value] of Object.entries(expected)) {
      const own = found[key as keyof AdvancedMetrics];
      assert.deepEqual(typeof own === 'number' ? Math.round(own * 100) / 100 : own, value, key);
    }
  });

test('growth is annualised over the time from first entry to last exit', () => {
  const span = (exit_time: string) => trades([{ pnl: 1000, entry_time: '2023.01.01 00:00:00', exit_time }]);
  assert.equal(advancedMetrics(span('2024.01.01 06:00:00'), 10000)!.cagr.toFixed(2), '10.00');
  assert.equal(advancedMetrics(span('2024.12.31 12:00:00'), 10000)!.cagr.toFixed(2), '4.88');
  assert.equal(advancedMetrics(trades([{ pnl: -20000 }]), 10000)!.cagr, 0);
  assert.equal(advancedMetrics([]), undefined);
});
