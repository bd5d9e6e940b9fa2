import { clearChart, drawChart } from '../../base/charts/chart';
import { byId, fill } from '../../base/dom';
import { publish } from '../../base/publish';
import {
  chooseSizing,
  FEWEST_TRADES,
  METHODS,
  type MethodKey,
  type MonteCarloInfo,
  monteCarlo,
  type Simulations,
} from '../figures/monte_carlo';
import { outcome } from '../figures/outcome';
import type { ReplayStats } from '../figures/series';
import { monteCarloVerdict, percentileTable } from '../pages/monte_carlo_results';
import { histogramChart, pathsChart, type Spread } from './monte_carlo_charts';
import { fieldNumber, runTest, showResults, type Test, within } from './run_test';

/** The last run; a new report leaves it as it is. */
interface MonteCarloState {
  _lastResults?: Simulations;
  _lastMethod?: MethodKey;
  _lastOrig?: ReplayStats;
  _lastOrigPath?: number[];
  _lastInfo?: MonteCarloInfo;
}

declare global {
  interface PageNames {
    MC: MonteCarloState;
    MC_METHODS: Record<string, string>;
    mcMethodHint: () => void;
    runMonteCarlo: () => void;
    renderMonteCarloResults: () => void;
    _renderHistogram: (canvasId: string, sorted: ArrayLike<number>, axis: string, marker: number, kind: Spread) => void;
    _renderSpaghetti: (canvasId: string, paths: number[][], backtest: number[]) => void;
  }
}

const TEST: Test = { id: 'mc', fewest: FEWEST_TRADES, purpose: 'Monte Carlo' };

const chosen = (id: string): string => byId<HTMLSelectElement>(id)?.value ?? '';

function mcMethodHint(): void {
  const method = chosen('mc-method');
  const hint = byId('mc-hint');
  if (hint) hint.textContent = window.MC_METHODS[method] ?? '';
  const cost = byId('mc-cost-field');
  if (cost) cost.hidden = method !== 'cost';
}

function runMonteCarlo(): void {
  const sims = within(100, 10_000, Math.trunc(fieldNumber('mc-sims') ?? 0) || 1000);
  const wanted = chosen('mc-method');
  const method = Object.hasOwn(METHODS, wanted) ? (wanted as MethodKey) : 'resample';
  const costPct = within(0, 100, fieldNumber('mc-cost') ?? 10);
  runTest(TEST, `Running ${sims} simulations`, () => {
    const { values, ...sizing } = chooseSizing(window.SA.trades, window.SA.summary.deposit, chosen('mc-sizing'));
    const run = monteCarlo(values, { method, sims, costPct, start: sizing.pct ? sizing.e0 : 0 });
    const { blockLen, avgAbs } = run;
    Object.assign(window.MC, {
      _lastResults: run.results,
      _lastMethod: method,
      _lastOrig: run.original,
      _lastOrigPath: run.originalPath,
      _lastInfo: { n: values.length, sims, blockLen, costPct, avgAbs, ...sizing },
    } satisfies MonteCarloState);
    window.renderMonteCarloResults();
    return `Completed ${sims} simulations of ${values.length} trades`;
  });
}

function renderMonteCarloResults(): void {
  const { _lastResults: results, _lastMethod: method, _lastOrig: backtest, _lastInfo: info } = window.MC;
  if (!results || !method || !backtest || !info) return;
  showResults(TEST);
  const findings = { method, backtest, info, outcome: outcome(results, backtest, method) };
  const { nets, maxDDs } = findings.outcome;
  fill('mc-verdict', monteCarloVerdict(findings));
  fill('mc-table', percentileTable(findings));

  // Reordering leaves the net alone: there is nothing to spread out.
  const reordered = method === 'shuffle';
  byId('mc-net-chart')?.closest('.card')?.toggleAttribute('hidden', reordered);
  if (reordered) clearChart('mc-net-chart', '');
  else window._renderHistogram('mc-net-chart', nets.sorted, 'Net Profit ($)', backtest.net, 'net');
  const axis = info.pct ? 'Max DD (%)' : 'Max DD ($)';
  window._renderHistogram('mc-dd-chart', maxDDs.sorted, axis, backtest.maxDD, 'drawdown');
  window._renderSpaghetti('mc-paths-chart', results.samplePaths, window.MC._lastOrigPath ?? []);
}

export function startMonteCarlo(): void {
  publish({
    MC: {},
    MC_METHODS: Object.fromEntries(Object.entries(METHODS).map(([key, { hint }]) => [key, hint])),
    mcMethodHint,
    runMonteCarlo,
    renderMonteCarloResults,
    _renderHistogram: (canvasId, sorted, axis, marker, kind) =>
      void drawChart(canvasId, histogramChart(sorted, axis, marker, kind)),
    _renderSpaghetti: (canvasId, paths, backtest) => void drawChart(canvasId, pathsChart(paths, backtest)),
  });
  byId('mc-method')?.addEventListener('change', () => window.mcMethodHint());
}
