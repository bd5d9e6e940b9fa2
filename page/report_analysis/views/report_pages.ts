import type { Chart } from 'chart.js';
import { barChart } from '../../base/charts/bar_chart';
import { type ChartSettings, clearChart, drawChart } from '../../base/charts/chart';
import { clearPlaces, fill } from '../../base/dom';
import { publish } from '../../base/publish';
import { moveBuckets } from '../figures/stops';
import { candleRecs, durations, entryHours, holdResults } from '../pages/candles';
import { configuration, correlation, parameterRecs, signalQuality } from '../pages/indicators';
import { holdBars, hourlyHeatmap, sessionTable, timeRecs, weekdayBars } from '../pages/time';
import { riskReward, stopAnalysis, stopLoss, stopRecs, takeProfit } from '../pages/tpsl';
import { NO_REPORT } from '../report_cards';
import { followAnalysis } from '../state';
import type { Trade } from '../types';

declare global {
  interface PageNames {
    buildTPSL: () => void;
    buildMoveChart: () => void;
    _moveChart: Chart | null;
    buildTime: () => void;
    buildHourlyHeatmap: () => void;
    buildDOW: () => void;
    buildSessions: () => void;
    buildHoldDist: () => void;
    buildTimeRecs: () => void;
    buildIndicators: () => void;
    buildCandles: () => void;
  }
}

function moveChart(trades: readonly Trade[]): ChartSettings {
  const buckets = moveBuckets(trades);
  return ({ green, red }) =>
    barChart({
      name: 'Trade Count',
      labels: buckets.map(({ label }) => label),
      values: buckets.map(({ n }) => n),
      colours: buckets.map(({ edge }) => (edge >= 0 ? green : red)),
      mostLabels: 12,
      tooltip: {
        title: ([item]) => `Move: ${item!.label} points`,
        label({ dataIndex }) {
          const { n, wins } = buckets[dataIndex]!;
          return `Total: ${n} (W:${wins} L:${n - wins})`;
        },
      },
    });
}

const BUILDERS = {
  buildTPSL() {
    const analysis = stopAnalysis(window.SA.trades, window.SA.settings, window.SA.summary.symbol);
    fill('tp-analysis', takeProfit(analysis));
    fill('sl-analysis', stopLoss(analysis));
    window.buildMoveChart();
    fill('rr-analysis', riskReward(analysis));
    fill('tpsl-recs', stopRecs(analysis));
  },
  buildMoveChart() {
    window._moveChart = drawChart('move-chart', moveChart(window.SA.trades));
  },
  buildTime() {
    window.buildHourlyHeatmap();
    window.buildDOW();
    window.buildSessions();
    window.buildHoldDist();
    window.buildTimeRecs();
  },
  buildHourlyHeatmap: () => fill('hourly-heatmap', hourlyHeatmap(window.SA.trades)),
  buildDOW: () => fill('dow-chart', weekdayBars(window.SA.trades)),
  buildSessions: () => fill('session-chart', sessionTable(window.SA.trades)),
  buildHoldDist: () => fill('hold-chart', holdBars(window.SA.trades)),
  buildTimeRecs: () => fill('time-recs', timeRecs(window.SA.trades)),
  buildIndicators() {
    const { trades, settings, mql } = window.SA;
    fill('ind-detected', configuration(settings, mql));
    fill('ind-signal-quality', signalQuality(trades));
    fill('ind-correlation', correlation(settings));
    fill('ind-param-recs', parameterRecs());
  },
  buildCandles() {
    const { trades } = window.SA;
    fill('candle-entry-time', entryHours(trades));
    fill('candle-hold-pnl', holdResults(trades));
    fill('candle-duration', durations(trades));
    fill('candle-recs', candleRecs(trades));
  },
};

export function startReportPages(): void {
  publish({ ...BUILDERS, _moveChart: null });
  followAnalysis('tp/sl', {
    draw: () => window.buildTPSL(),
    clear() {
      clearPlaces('tp-analysis', 'sl-analysis', 'rr-analysis', 'tpsl-recs');
      clearChart('move-chart', NO_REPORT);
      window._moveChart = null;
    },
  });
  followAnalysis('time', {
    draw: () => window.buildTime(),
    clear: () => clearPlaces('hourly-heatmap', 'dow-chart', 'session-chart', 'hold-chart', 'time-recs'),
  });
  followAnalysis('indicators', {
    draw: () => window.buildIndicators(),
    clear: () => clearPlaces('ind-detected', 'ind-signal-quality', 'ind-correlation', 'ind-param-recs'),
  });
  followAnalysis('candles', {
    draw: () => window.buildCandles(),
    clear: () => clearPlaces('candle-entry-time', 'candle-hold-pnl', 'candle-duration', 'candle-recs'),
  });
}
