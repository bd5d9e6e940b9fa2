import { call } from '../../base/call';
import { button, cardGrid } from '../../base/components';
import { type Html, html } from '../../base/html';
import { chartCard, emptyCard } from '../report_cards';
import { testPage } from './robustness';

export const regimePage = (): Html =>
  testPage({
    id: 'reg',
    title: 'Volatility Regime Breakdown',
    about: html`<p>Splits trades into volatility buckets based on per-trade rolling price movement (a proxy for ATR). Each regime gets its own KPI breakdown — strategies that work in calm markets often fail in volatile ones, and vice versa. Look for the bucket where your edge is concentrated and consider filtering out the regimes where it bleeds.</p>
      <p>A trade counts by the last 20 that had closed when it was opened: by what could be known then, not by its own result.</p>`,
    run: button('▶ Compute Regime Breakdown', { kind: 'primary', action: call('runRegimeAnalysis') }),
    results: html`
      ${emptyCard('Regime Insight', 'reg-insight')}
      <div id="reg-rows">
        ${emptyCard('Regime KPI Table', 'reg-table')}
        ${cardGrid(
          chartCard('P&L by Regime', 'reg-net-chart', 'Net profit of each regime'),
          chartCard('Win Rate by Regime', 'reg-wr-chart', 'Win rate of each regime'),
        )}
      </div>`,
  });
