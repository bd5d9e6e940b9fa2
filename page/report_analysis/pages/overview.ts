import { call } from '../../base/call';
import { chartBox } from '../../base/charts/chart_box';
import { badge, button, card, cardGrid } from '../../base/components';
import { html } from '../../base/html';
import { BEYOND_PROFIT, chartCard, emptyCard, NO_REPORT, SHARE_OF_PROFIT } from '../report_cards';
import { reportHead } from './report_head';

const LAB_FILE = 'QV_ZoRidoro_<engine>_<mode>_<stamp>.json';

export const overviewPage = () => html`
  ${reportHead(
    'Comprehensive performance analysis with advanced metrics and visual diagnostics',
    button('⬇ JSON', {
      id: 'overviewJson',
      action: call('overviewExportPye', 'json'),
      title: `Export the Strategy Lab run report as JSON (${LAB_FILE} — same file as the Strategy Lab link)`,
    }),
    button('⬇ CSV', {
      id: 'overviewCsv',
      action: call('overviewExportPye', 'csv'),
      title: 'Export the Strategy Lab run report as CSV (same file as the Strategy Lab link)',
    }),
    button('📄 Download Report', {
      action: call('downloadReport'),
      title: 'Download a self-contained HTML report with all KPIs and charts',
    }),
  )}
  <div id="overview-stat-grid" class="card from-report"></div>
  <div id="overview-warnings"></div>
  <div class="overview-columns">
    ${card({
      title: '💰 P&L Curve',
      actions: html`<span id="pnl-zoom" hidden>${[
        button('+', { small: true, kind: 'quiet', title: 'Zoom In', action: call('zoomPnL', 1.2) }),
        button('−', { small: true, kind: 'quiet', title: 'Zoom Out', action: call('zoomPnL', 0.8) }),
        button('↺', {
          id: 'pnl-zoom-reset',
          small: true,
          kind: 'quiet',
          title: 'Reset Zoom',
          hidden: true,
          action: call('resetPnLZoom'),
        }),
      ]}</span>${badge('BALANCE')}`,
      body: html`${chartBox('pnl-chart', 'Account balance after each trade', { note: NO_REPORT, height: 280 })}
        <header class="card-head below">
          <h2 class="card-title">Drawdown Underwater</h2>
          <div class="card-actions">${badge('RISK')}</div>
        </header>
        <p class="chart-of">${SHARE_OF_PROFIT} ${BEYOND_PROFIT}</p>
        ${chartBox('dd-chart', 'Drawdown after each trade, in percent', { note: NO_REPORT, height: 140 })}`,
    })}
    <div>${emptyCard('📊 Win/Loss Breakdown', 'overview-winloss')}${emptyCard('📅 Monthly Performance', 'monthly-perf')}</div>
  </div>
  ${emptyCard('🎯 Advanced Performance Metrics', 'overview-advmetrics', 'PHASE 1')}
  <div id="brain-card-host"></div>
  ${cardGrid(
    chartCard('📊 Return Distribution', 'return-chart', 'Number of trades by result', { mark: 'HISTOGRAM' }),
    chartCard('📐 R-Multiple Distribution', 'r-chart', 'Number of trades by result in units of risk', {
      mark: 'EXPECTANCY',
    }),
    chartCard('📈 Rolling Sharpe per trade', 'sharpe-chart', 'Sharpe ratio of the last trades', { mark: 'STABILITY' }),
    chartCard('⏱️ Hold Time vs P&L', 'hold-pnl-chart', 'Result of each trade by holding time', { mark: 'SCATTER' }),
    emptyCard('🗓️ Monthly P&L Heatmap', 'monthly-heatmap', 'YEAR × MONTH'),
  )}
  <section class="card">
    <button type="button" class="settings-head" id="overview-settings-head" aria-expanded="false" aria-controls="overview-settings"${call('toggleSettingsCard')}>
      <span class="caret" aria-hidden="true">▶</span> <span class="card-title">Strategy Settings</span>
      <span id="overview-settings-count"></span> ${badge('FROM REPORT')}
    </button>
    <div id="overview-build"></div>
    <div id="overview-settings" hidden></div>
  </section>`;
