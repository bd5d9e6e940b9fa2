import assert from 'node:assert/strict';
import { test } from 'node:test';
import { slotMetrics } from '../figures/slot_metrics';
import { plain } from '../testing/plain';
import { results } from '../testing/sample_trades';
import type { Slot } from '../types';
import { bestCards, comparisonTable, type Measured } from './compare';

/** One slot for each list of results; a list without any has no metrics, but keeps its place. */
const measure = (...lists: number[][]): Measured[] =>
  lists.flatMap((list, at) => {
    const slot = { name: `${at + 1} with a name of its own`, trades: results(...list), summary: {} } as Slot;
    const metrics = slotMetrics(slot);
    return metrics ? [{ slot, at, metrics }] : [];
  });

test('each metric marks its best slot, the first of equal ones', () => {
  const text = plain(comparisonTable(measure([100, -300], [], [-100, -50], [5, 5], [5, 5])));
  for (const row of [
    'Metric Slot 1 Slot 3 Slot 4 Slot 5 FILE 1 with a name of… 3',
    'Net Profit -$200 -$150 $10 🏆 $10 Win Rate',
    'Profit Factor 0.33 0.00 ∞ 🏆 ∞ Sharpe per trade -0.50 -3.00 0.00 🏆 0.00 Sortino per trade -0.33 -0.95 0.00 🏆 0.00',
    'Max DD % 300.0% 50.0% 0.0% 0.0% Avg Win $100 $0.00 $5 $5 Avg Loss $300 $75 $0.00 $0.00',
    'Expectancy -$100.00 -$75.00 $5.00 🏆 $5.00',
  ])
    assert.ok(text.includes(row), `${row} in ${text}`);
});

test('the lowest drawdown is that of the equity, however small a share of the profit it was', () => {
  const measured = (...stated: (string | undefined)[]) =>
    stated.flatMap((rel_dd_eq, at) => {
      const slot = { name: `${at}`, trades: results(1000, -10 * (at + 1)), summary: { deposit: 500, rel_dd_eq } };
      return { slot: slot as Slot, at, metrics: slotMetrics(slot as Slot)! };
    });
  const slots = measured('99.60% (1 494.00)', '12.40% (186.00)', '1.00% (15.00)');
  const text = plain(comparisonTable(slots));
  assert.match(text, /Equity Drawdown 99\.6% 12\.4% 1\.0% 🏆 Max DD % 1\.0% 2\.0% 3\.0% Avg/);
  assert.match(plain(bestCards(slots.slice(0, 2))), /LOWEST DRAWDOWN Slot 2 12\.4% 1 /);
  assert.match(comparisonTable(slots).text, /tone-red">99\.6%.*tone-amber">12\.4%/s, 'as deep as it looks');
  const ruined = comparisonTable(measured('99.60% (1 494.00)', '70.20% (1 053.00)')).text;
  assert.match(ruined, /tone-red"><strong>70\.2%/, 'the lowest is no good one for that');

  // Whose open losses are unknown may have fallen deeper than any other.
  const mixed = measured('99.60% (1 494.00)', '12.40% (186.00)', '');
  assert.match(plain(comparisonTable(mixed)), /Equity Drawdown 99\.6% 12\.4% 2\.0% of the balance Max DD %/);
  assert.doesNotMatch(plain(bestCards(mixed)), /DRAWDOWN/);
  assert.match(plain(comparisonTable(measured('1.00% (15.00)', ''))), /Equity Drawdown 1\.0% 🏆 1\.3% of the balance/);
});

test('slots whose names read the same are told apart by what differs', () => {
  const long = measure([100], [90]);
  for (const [at, { slot }] of long.entries()) slot.name = `ReportTester-52001234-${at}.html`;
  assert.match(plain(comparisonTable(long)), /ReportTester-520… \+\$100 ReportTester-520… \+\$90 Trades/);
  const deposits = measure([100], [100]);
  for (const [at, { slot }] of deposits.entries())
    Object.assign(slot, { name: 'Tester-1.xlsx', summary: { deposit: at ? 6000 : 10_000 } });
  assert.match(plain(comparisonTable(deposits)), /xlsx \$10,000 deposit Tester-1\.xlsx \$6,000 deposit Trades/);

  const namesakes = (...periods: string[]) => {
    const measured = measure([100], [90]);
    for (const [at, { slot }] of measured.entries())
      Object.assign(slot, { name: 'Tester-1.xlsx', summary: { symbol: 'EURUSD', period: periods[at] } });
    return plain(comparisonTable(measured));
  };
  const dates = '(2024.01.01 - 2024.02.01)';
  assert.match(namesakes(`H1 ${dates}`, `M5 ${dates}`), /Tester-1\.xlsx H1 Tester-1\.xlsx M5 Trades/);
  assert.match(
    namesakes(`H1 ${dates}`, 'H1 (2025.01.01 - 2025.02.01)'),
    /2024\.01\.01 – 2024\.02\.01 .* 2025\.01\.01 – 2025\.02\.01 Trades/,
  );
  assert.match(namesakes(`H1 ${dates}`, `H1 ${dates}`), /Tester-1\.xlsx \+\$100 Tester-1\.xlsx \+\$90 Trades/);
});

test('the cards of the best need two slots with trades', () => {
  assert.match(
    plain(bestCards(measure([100, -300], [-100, -50]))),
    /HIGHEST NET PROFIT Slot 2 -\$150 .*LOWEST DRAWDOWN Slot 2 1\.5% of the balance .*BEST EXPECTANCY Slot 2 -\$75\.00/,
  );
  assert.equal(plain(bestCards(measure([1], []))), '');
});
