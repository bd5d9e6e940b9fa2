import { barChart } from '../../base/charts/bar_chart';
import { type ChartSettings, drawChart } from '../../base/charts/chart';
import { byId, fill } from '../../base/dom';
import { publish } from '../../base/publish';
import { verdict } from '../../base/tones';
import { deepestFall } from '../figures/deepest_fall';
import { FEWEST_TRADES, type RegimeRow, regimes } from '../figures/regimes';
import { noRegimes, regimeInsight, regimeTable } from '../pages/regime_results';
import { SA } from '../state';
import { runTest, showResults, type Test } from './run_test';

declare global {
  interface PageNames {
    runRegimeAnalysis: () => void;
  }
}

const TEST: Test = { id: 'reg', fewest: FEWEST_TRADES, purpose: 'regime analysis' };

const runRegimeAnalysis = (): void =>
  runTest(TEST, 'Computing regime split', () => {
    const several = SA.summary._severalSymbols !== undefined;
    byId('reg-rows')?.toggleAttribute('hidden', several);
    if (several) fill('reg-insight', noRegimes);
    else drawRows(regimes(SA.trades));
    showResults(TEST);
    return 'Regime analysis complete';
  });

const labels = (rows: RegimeRow[]) => rows.map(({ label }) => label);

const netChart =
  (rows: RegimeRow[]): ChartSettings =>
  ({ green, red }) =>
    barChart({
      name: 'Net P&L ($)',
      labels: labels(rows),
      values: rows.map(({ net }) => net),
      colours: rows.map(({ net }) => (net >= 0 ? green : red)),
      yTitle: 'Net P&L ($)',
    });

const winRateChart =
  (rows: RegimeRow[]): ChartSettings =>
  (colours) =>
    barChart({
      name: 'Win Rate (%)',
      labels: labels(rows),
      values: rows.map(({ wr }) => wr),
      colours: rows.map(({ wr }) => colours[verdict(wr, 50, 35)]),
      y: { min: 0, max: 100, ticks: { callback: (value: number) => `${Math.round(value)}%` } },
    });

function drawRows(rows: RegimeRow[]): void {
  fill('reg-insight', regimeInsight(rows, deepestFall(SA.trades, SA.summary)));
  fill('reg-table', regimeTable(rows));
  drawChart('reg-net-chart', netChart(rows));
  drawChart('reg-wr-chart', winRateChart(rows));
}

export const startRegimes = (): void => publish({ runRegimeAnalysis });
