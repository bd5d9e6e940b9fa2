import { call } from '../../base/call';
import { chartBox } from '../../base/charts/chart_box';
import { badge, button, card, cardGrid } from '../../base/components';
import { html } from '../../base/html';
import { chartCard, emptyCard, NO_REPORT } from '../report_cards';

const LAB_FILE = 'QV_ZoRidoro_<engine>_<mode>_<stamp>.json';

export const overviewPage = () => html`
  <div class="page-actions">
    <p class="page-note">Comprehensive performance analysis with advanced metrics and visual diagnostics</p>
    ${button('⬇ JSON', {
      action: call('overviewExportPye', 'json'),
      title: `Export the Strategy Lab run report as JSON (${LAB_FILE} — same file as the Strategy Lab link)`,
    })}
    ${button('⬇ CSV', {
      action: call('overviewExportPye', 'csv'),
      title: 'Export the Strategy Lab run report as CSV (same file as the Strategy Lab link)',
    })}
    ${button('📄 Download Report', {
      kind: 'primary',
      action: call('downloadReport'),
      title: 'Download a self-contained HTML report with all KPIs and charts',
    })}
  </div>
  <div id="overview-stat-grid" class="card from-report"></div>
  <div id="overview-warnings"></div>
  <div class="overview-columns">
    ${card({
      title: '💰 P&L Curve',
      actions: html`${badge('BALANCE')}<span id="pnl-zoom" hidden>${[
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
      ]}</span>`,
      body: chartBox('pnl-chart', 'Account balance after each trade', { note: NO_REPORT, height: 280 }),
    })}
    <div>${emptyCard('📊 Win/Loss Breakdown', 'overview-winloss')}${emptyCard('📅 Monthly Performance', 'monthly-perf')}</div>
  </div>
  ${emptyCard('🎯 Advanced Performance Metrics', 'overview-advmetrics', 'PHASE 1')}
  <div id="brain-card-host"></div>
  ${cardGrid(
    chartCard('📉 Drawdown Underwater', 'dd-chart', 'Drawdown after each trade, in percent', { mark: 'RISK' }),
    chartCard('📊 Return Distribution', 'return-chart', 'Number of trades by result', { mark: 'HISTOGRAM' }),
    emptyCard('🗓️ Monthly P&L Heatmap', 'monthly-heatmap', 'YEAR × MONTH'),
    chartCard('📈 Rolling Sharpe (50-trade)', 'sharpe-chart', 'Sharpe ratio of the last trades', { mark: 'STABILITY' }),
    chartCard('📐 R-Multiple Distribution', 'r-chart', 'Number of trades by result in units of risk', {
      mark: 'EXPECTANCY',
    }),
    chartCard('⏱️ Hold Time vs P&L', 'hold-pnl-chart', 'Result of each trade by holding time', { mark: 'SCATTER' }),
  )}
  <section class="card">
    <button type="button" class="settings-head" id="overview-settings-head" aria-expanded="false" aria-controls="overview-settings"${call('toggleSettingsCard')}>
      <span class="caret" aria-hidden="true">▶</span> <span class="card-title">Strategy Settings</span>
      <span id="overview-settings-count"></span> ${badge('FROM REPORT')}
    </button>
    <div id="overview-settings" hidden></div>
  </section>`;
