import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Colours } from '../../base/charts/chart';
import { advancedMetrics } from '../figures/advanced';
import { trades } from '../testing/sample_trades';
import { balanceChart, holdChart, returnChart, underwaterChart } from './overview_charts';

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

test('the tooltip of a bar names both its ends: a bar that begins at -30 may hold small wins', () => {
  const list = trades([-2000, 20, 1000].map((pnl) => ({ pnl })));
  const { data, options } = returnChart(list)({} as Colours);
  const titleOf = (dataIndex: number) => options.plugins.tooltip.callbacks.title([{ dataIndex }]);
  assert.equal(data.datasets[1].data[20], 1);
  assert.deepEqual([0, 20, 29].map(titleOf), ['below -1,900', '0 to 100', '900 and more']);
});

test('an early loss of many times the profit so far does not flatten the later drawdowns', () => {
  /** Where the axis ends while the deepest drawdown on display is this one. */
  const axisEnd = (deepest: number, ...results: number[]) => {
    const list = trades(results.map((pnl) => ({ pnl })));
    const { y } = underwaterChart(list, advancedMetrics(list, 10_000)!)({} as Colours).options.scales;
    const scale = { min: deepest };
    y.afterDataLimits(scale);
    return scale.min;
  };
  assert.equal(axisEnd(-800, 10, -80, 1000, -200), -100);
  assert.equal(axisEnd(-20, 10, -80, 1000, -200), -20, 'zoomed, it ends where the deepest on display does');
  assert.equal(axisEnd(-2800, 10, -80, -200), -2800, 'a test that loses in the end stays in view');
});

test('the balance of a long test ends where the account did, also when the last trade lost it all', () => {
  const list = trades([...Array(1999).fill({ balance: 9000 }), { balance: 100 }]);
  const { data } = balanceChart(list, advancedMetrics(list, 10_000)!, () => {})({} as Colours);
  const { x, y } = data.datasets[0].data.at(-1);
  assert.deepEqual([x, y], [2000, 100]);
});
