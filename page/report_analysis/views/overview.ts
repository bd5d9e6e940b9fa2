import type { Chart } from 'chart.js';
import { type ChartSettings, clearChart, drawChart, resetZoom, zoomChart } from '../../base/charts/chart';
import { byId, clearPlaces, fill } from '../../base/dom';
import { html } from '../../base/html';
import { publish } from '../../base/publish';
import { advancedMetrics } from '../figures/advanced';
import { headline } from '../figures/headline';
import { monthlyHeatmap } from '../pages/heatmap';
import { metricFigures } from '../pages/overview_metrics';
import {
  commissionLine,
  headlineFigures,
  monthlyBars,
  parseWarnings,
  settingsTable,
  winLoss,
} from '../pages/overview_results';
import { NO_REPORT } from '../report_cards';
import { followAnalysis } from '../state';
import {
  balanceChart,
  FEWEST_FOR_SHARPE,
  holdChart,
  returnChart,
  rMultipleChart,
  sharpeChart,
  underwaterChart,
} from './overview_charts';

/** The Overview's charts: where the page finds each, and the canvas it is drawn on. */
export const OVERVIEW_CHARTS = {
  _pnlChart: 'pnl-chart',
  _ddUWChart: 'dd-chart',
  _retDistChart: 'return-chart',
  _rollSharpeChart: 'sharpe-chart',
  _rMultChart: 'r-chart',
  _holdPnLChart: 'hold-pnl-chart',
} as const;

/** Draws a chart when there are trades enough, else says what is missing. */
function show(
  handle: keyof typeof OVERVIEW_CHARTS,
  settings: () => ChartSettings,
  fewest = 1,
  missing = 'No trades to draw.',
): void {
  const canvas = OVERVIEW_CHARTS[handle];
  const chart = window.SA.trades.length >= fewest ? drawChart(canvas, settings()) : clearChart(canvas, missing);
  Object.assign(window, { [handle]: chart ?? null });
}

const showZoomReset = (shown: boolean) => byId('pnl-zoom-reset')?.toggleAttribute('hidden', !shown);

const BUILDERS = {
  computeAdvancedMetrics: () => advancedMetrics(window.SA.trades, window.SA.summary.deposit),

  buildOverview(): void {
    const { SA } = window;
    const line = headline(SA.trades, SA.summary);
    fill('overview-stat-grid', html`${headlineFigures(line)}${commissionLine(SA.summary)}`);
    fill('overview-warnings', html`${parseWarnings(SA)}`);
    fill('overview-settings', html`${window.qvxBuildRowHtml?.()}${settingsTable(SA.settings)}`);
    const inputs = Object.keys(SA.settings).length;
    fill('overview-settings-count', html`${inputs > 0 && `(${inputs} inputs)`}`);
    fill('overview-winloss', winLoss(SA.trades, line, SA.summary.max_consec_loss));
    window.buildPnLChart();
    window.buildMonthly();
    for (const [mark, build] of GUARDED)
      try {
        window[build]();
      } catch (error) {
        console.error(`${mark}:`, error);
      }
  },

  buildPnLChart(): void {
    show('_pnlChart', () => balanceChart(window.SA.trades, () => showZoomReset(true)));
    byId('pnl-zoom')?.toggleAttribute('hidden', !window.SA.trades.length);
    showZoomReset(false);
  },
  buildMonthly: () => fill('monthly-perf', monthlyBars(window.SA.trades)),
  buildAdvancedMetrics: () => fill('overview-advmetrics', metricFigures(window.computeAdvancedMetrics())),
  buildDDUnderwaterChart: () => show('_ddUWChart', () => underwaterChart(window.computeAdvancedMetrics()!)),
  buildReturnDistChart: () => show('_retDistChart', () => returnChart(window.SA.trades)),
  buildMonthlyHeatmap: () => fill('monthly-heatmap', monthlyHeatmap(window.SA.trades)),
  buildRollingSharpeChart: () =>
    show(
      '_rollSharpeChart',
      () => sharpeChart(window.SA.trades),
      FEWEST_FOR_SHARPE,
      'Need ≥20 trades for rolling Sharpe.',
    ),
  buildRMultipleChart: () => show('_rMultChart', () => rMultipleChart(window.computeAdvancedMetrics()!)),
  buildHoldPnLScatter: () => show('_holdPnLChart', () => holdChart(window.SA.trades)),

  zoomPnL(factor: number): void {
    zoomChart(OVERVIEW_CHARTS._pnlChart, factor);
    showZoomReset(true);
  },
  resetPnLZoom(): void {
    resetZoom(OVERVIEW_CHARTS._pnlChart);
    showZoomReset(false);
  },
  toggleSettingsCard(): void {
    const body = byId('overview-settings');
    if (!body) return;
    body.hidden = !body.hidden;
    byId('overview-settings-head')?.setAttribute('aria-expanded', String(!body.hidden));
  },
};

/** One that fails leaves the others alone; the mark begins its line on the console. */
const GUARDED = [
  ['AdvMetrics', 'buildAdvancedMetrics'],
  ['DDUW', 'buildDDUnderwaterChart'],
  ['RetDist', 'buildReturnDistChart'],
  ['Heatmap', 'buildMonthlyHeatmap'],
  ['RollSharpe', 'buildRollingSharpeChart'],
  ['RMult', 'buildRMultipleChart'],
  ['HoldPnL', 'buildHoldPnLScatter'],
  ['BrainCard', 'renderBrainCard'],
] as const;

const PLACES = [
  'overview-stat-grid',
  'overview-warnings',
  'overview-settings',
  'overview-settings-count',
  'overview-winloss',
  'monthly-perf',
  'overview-advmetrics',
  'monthly-heatmap',
  'brain-card-host',
];

function clear(): void {
  clearPlaces(...PLACES);
  for (const [handle, canvas] of Object.entries(OVERVIEW_CHARTS)) {
    clearChart(canvas, NO_REPORT);
    Object.assign(window, { [handle]: null });
  }
  byId('pnl-zoom')?.setAttribute('hidden', '');
}

type Builders = typeof BUILDERS;

declare global {
  interface PageNames {
    _pnlChart: Chart | null;
    _ddUWChart: Chart | null;
    _retDistChart: Chart | null;
    _rollSharpeChart: Chart | null;
    _rMultChart: Chart | null;
    _holdPnLChart: Chart | null;
    computeAdvancedMetrics: Builders['computeAdvancedMetrics'];
    buildOverview: () => void;
    buildPnLChart: () => void;
    buildMonthly: () => void;
    buildAdvancedMetrics: () => void;
    buildDDUnderwaterChart: () => void;
    buildReturnDistChart: () => void;
    buildMonthlyHeatmap: () => void;
    buildRollingSharpeChart: () => void;
    buildRMultipleChart: () => void;
    buildHoldPnLScatter: () => void;
    zoomPnL: (factor: number) => void;
    resetPnLZoom: () => void;
    toggleSettingsCard: () => void;
  }
}

export function startOverview(): void {
  publish(BUILDERS);
  followAnalysis('overview', { draw: () => window.buildOverview(), clear });
}
