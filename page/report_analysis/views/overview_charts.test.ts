import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Colours } from '../../base/charts/chart';
import { advancedMetrics } from '../figures/advanced';
import { trades } from '../testing/sample_trades';
import { holdChart, underwaterChart } from './overview_charts';

test('holding times: the axis reaches from the shortest to the longest, and what covers others is drawn once', () => {
  const some = [900, 5].map((hold_min) => ({ hold_min, pnl: 10 }));
  const alike = Array.from({ length: 5000 }, (_, n) => ({ hold_min: 90, pnl: 5.02 + n / 100_000 }));
  const [wins, losses] = holdChart(trades([...some, ...alike, { hold_min: 60, pnl: -0.01 }]))({} as Colours).data
    .datasets;
  assert.deepEqual(
    wins.data.map(({ x }: { x: number }) => x),
    [5, 90, 900],
  );
  assert.deepEqual(losses.data, [{ x: 60, y: -0.01 }]);
});

test('an early loss of many times the profit so far does not flatten the later drawdowns', () => {
  const list = trades([10, -80, 1000, -200].map((pnl) => ({ pnl })));
  const { y } = underwaterChart(list, advancedMetrics(list, 10_000)!)({} as Colours).options.scales;
  const axisEnd = (deepest: number) => {
    const scale = { min: deepest };
    y.afterDataLimits(scale);
    return scale.min;
  };
  assert.equal(axisEnd(-800), -100);
  assert.deepEqual([y.min, axisEnd(-20)], [undefined, -20], 'zoomed, it ends where the deepest on display does');
});
