import { call } from '../../app_shell/call';
import { badge, button, card } from '../../app_shell/components';
import { type Html, html } from '../../app_shell/html';
import { cardGrid, chartCard, emptyCard } from '../pieces';
import { runStatus } from './robustness';

export const regimePage = (): Html => html`
  ${card({
    title: 'Volatility Regime Breakdown',
    actions: badge('ROBUSTNESS'),
    body: html`
      <div class="about"><p>Splits trades into volatility buckets based on per-trade rolling price movement (a proxy for ATR). Each regime gets its own KPI breakdown — strategies that work in calm markets often fail in volatile ones, and vice versa. Look for the bucket where your edge is concentrated and consider filtering out the regimes where it bleeds.</p></div>
      <div class="run-row">${button('▶ Compute Regime Breakdown', { kind: 'primary', action: call('runRegimeAnalysis') })}${runStatus('reg-status')}</div>`,
  })}
  <div id="reg-results" class="test-results" hidden>
    ${emptyCard('Regime Insight', '', 'reg-insight')}
    ${emptyCard('Regime KPI Table', '', 'reg-table')}
    ${cardGrid(
      chartCard('P&L by Regime', '', 'reg-net-chart', 'Net profit of each regime'),
      chartCard('Win Rate by Regime', '', 'reg-wr-chart', 'Win rate of each regime'),
    )}
  </div>`;
