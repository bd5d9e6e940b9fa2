import assert from 'node:assert/strict';
import { test } from 'node:test';
import { results, trades } from '../testing/sample_trades';
import { consistency, walkForward } from './walk_forward';

const counts = (run: ReturnType<typeof walkForward>) => run.folds.map(({ pnls }) => pnls.length);
const on = (day: string, pnl = 1) => ({ exit_time: `2024.01.${day} 00:00:00`, pnl });

test('equal time: boundaries open the next period, the last closing time falls into the last', () => {
  const run = walkForward(trades(['01', '02', '04', '06', '07', '07'].map((day) => on(day))), 1000, 3, 'time');
  assert.deepEqual(counts(run), [2, 1, 3]);
  assert.deepEqual(
    run.folds.map(({ from, to }) => `${from} ${to}`),
    ['2024.01.01 2024.01.03', '2024.01.03 2024.01.05', '2024.01.05 2024.01.07'],
  );
  assert.deepEqual([run.by, run.note, run.hasRet], ['time', '', true]);
});

test('equal counts, also when the times do not read', () => {
  const list = results(...Array(40).fill(1));
  const run = walkForward(list, 0, 12, 'trades');
  assert.deepEqual(counts(run), [4, 3, 3, 4, 3, 3, 4, 3, 3, 4, 3, 3]);
  assert.equal(run.folds[0]!.from, '2024.01.01');
  assert.deepEqual([consistency(run).valid, consistency(run).thin], [0, 11]);
  list[5]!.exit_time = '?';
  const untimed = walkForward(list, 0, 3, 'time');
  assert.deepEqual([untimed.by, untimed.folds[0]!.from, counts(untimed)], ['trades', '', [14, 13, 13]]);
  assert.match(untimed.note, /times could not be read/);
});

test('returns are measured on the balance at the start of each period', () => {
  const nets = [100, 100, 5000, 100, 100, 100];
  const run = walkForward(results(...nets.flatMap((net) => Array(10).fill(net / 10))), 10_000, 6, 'trades');
  assert.deepEqual(
    run.folds.map(({ ret }) => Math.round(ret! * 1000) / 1000),
    [10_000, 10_100, 10_200, 15_200, 15_300, 15_400].map((start, at) => Math.round((nets[at]! / start) * 1e5) / 1000),
  );
  const { best, bestShare, valid, profitable, medianRatio } = consistency(run);
  assert.deepEqual([best.no, Math.round(bestShare! * 100), valid, profitable, medianRatio], [3, 91, 5, 5, null]);
});

test('thin periods leave the verdict but stay in "everything before"', () => {
  const good = [...Array(5).fill(4), ...Array(5).fill(-1)];
  const weak = [...Array(5).fill(2), ...Array(5).fill(-1)];
  const list = trades([
    ...good.map((pnl) => on('01', pnl)),
    ...Array(9).fill(on('02', -1)),
    ...weak.map((pnl) => on('04', pnl)),
  ]);
  const run = walkForward(list, 1000, 3, 'time');
  const { thin, valid, medianRatio, last } = consistency(run);
  assert.deepEqual([thin, valid], [1, 1]);
  // 20 won and 5 + 9 lost before; 10 won and 5 lost in the last period
  assert.equal(run.folds[2]!.prior!.pf, 20 / 14);
  assert.equal(medianRatio, 2 / (20 / 14));
  assert.equal(last, null);
});
