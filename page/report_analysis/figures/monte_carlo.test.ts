import assert from 'node:assert/strict';
import { test } from 'node:test';
import { results, trades } from '../testing/sample_trades';
import { histogram } from './histogram';
import { chooseSizing, type MethodKey, monteCarlo } from './monte_carlo';
import { outcome } from './outcome';
import { replay } from './series';

/** Gives these numbers one after the other, and complains about any further one. */
const sequence = (...list: number[]) => {
  const random = () => list.shift() ?? assert.fail('more random numbers than expected');
  return Object.assign(random, { left: list });
};

// One simulation of four trades: 10, -4, 6, -8.
const cases: [method: MethodKey, random: number[], path: number[]][] = [
  ['resample', [0.3, 0.99, 0, 0.5], [-4, -12, -2, 4]],
  // Index, then cost: up to half of the average size of 7.
  ['cost', [0.3, 1, 0.99, 0, 0, 0.5, 0.5, 0.2], [-7.5, -15.5, -7.25, -1.95]],
  // Runs of two; the second goes on from the first trade after the last.
  ['block', [0.5, 0.99], [6, -2, -10, 0]],
  // 10 % left out: 0.1 is not greater than that, 0.11 is.
  ['skip', [0, 0.1, 0.11, 0.5, 0.02], [-4, 2]],
  // 10 -4 6 -8 → 10 -8 6 -4 → 6 -8 10 -4 → 6 -8 10 -4
  ['shuffle', [0.3, 0, 0.5], [6, -2, 8, 4]],
];
for (const [method, random, path] of cases)
  test(`one simulation by ${method}`, () => {
    const numbers = sequence(...random);
    const run = monteCarlo([10, -4, 6, -8], { method, sims: 1, costPct: 50 }, numbers);
    assert.deepEqual(
      run.results.samplePaths[0]!.map((value) => Math.round(value * 100) / 100),
      path,
    );
    assert.deepEqual(numbers.left, []);
    assert.deepEqual(run.originalPath, [10, 6, 12, 4]);
  });

test('compounding draws shares: the order leaves the net alone, and a lost account stays lost', () => {
  const { results: reordered, original } = monteCarlo([0.5, -0.2, 0.1, -0.3], {
    method: 'shuffle',
    sims: 60,
    start: 1000,
  });
  assert.ok(reordered.nets.every((net) => Math.abs(net - original.net) < 1e-9));
  assert.equal(reordered.samplePaths.length, 50);
  const ruin = monteCarlo([0.5, -1], { method: 'resample', sims: 1, start: 1000 }, sequence(0.9, 0));
  assert.deepEqual([ruin.results.nets, ruin.results.maxDDs, ruin.results.samplePaths], [[-1000], [100], [[-1000]]]);
});

test('sizing: automatic follows the lots, and needs a balance', () => {
  const fixed = results(...Array(20).fill(50));
  assert.deepEqual(chooseSizing(fixed, 1000, 'auto').pct, false);
  const growing = trades(Array.from({ length: 20 }, (_, at) => ({ pnl: 50, vol: 0.1 + at * 0.01 })));
  const { pct, auto, values, e0 } = chooseSizing(growing, 1000, 'auto');
  assert.deepEqual([pct, auto, values[0], e0], [true, true, 0.05, 1000]);
  const unknown = chooseSizing(fixed, 0, 'pct');
  assert.deepEqual([unknown.pct, unknown.values[0]], [false, 50]);
  assert.match(unknown.sizeNote, /starting balance could not be read/);
});

test('the backtest among its reorderings: equal drawdowns are neither deeper nor shallower', () => {
  const judge = (maxDDs: number[], maxDD: number, method: MethodKey = 'shuffle') => {
    const same = maxDDs.map(() => 1);
    return outcome(
      { nets: same, maxDDs, falls: same, pfs: same, wrs: same, samplePaths: [] },
      { ...replay([1]), maxDD },
      method,
    );
  };
  const tied = judge([0.3, 0.3, 0.3], 0.1 + 0.2);
  assert.deepEqual([tied.shallower, tied.deeper, tied.clustered], [0, 0, false]);
  const deepest = judge([3, 1, 2, 4], 5);
  assert.deepEqual([deepest.shallower, deepest.clustered, deepest.plan], [1, true, 5]);
  assert.deepEqual([judge([3, 1, 2, 4], 2).plan, judge([1], 5, 'skip').clustered], [3, false]);
});

test('a histogram covers the marker; equal values stand in the first bin', () => {
  const { bins, marked } = histogram([0, 0, 0], 0);
  assert.deepEqual([bins.length, bins[0], marked], [30, { from: 0, label: '0', n: 3 }, 0]);
  const wide = histogram([10, 20, 30], 60);
  assert.deepEqual([wide.bins[0]!.label, wide.bins[29]!.n, wide.marked], ['10', 0, 29]);
});
