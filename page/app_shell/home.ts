import { call } from '../base/call';
import { button, notice } from '../base/components';
import { type Html, html } from '../base/html';
import { type IconName, icon } from '../base/icons';

const CARDS: { title: string; icon: IconName; text: string; run: Html }[] = [
  {
    title: 'Roruduzev — Custom Build',
    icon: 'build',
    text: 'Your rules, your EA. Indicators, custom indicators, entry & exit conditions, risk, position & grid management, auto-hedging — full control.',
    run: call('setMode', 'custom'),
  },
  {
    title: 'Davoduzired Aderire',
    icon: 'engine',
    text: 'Proven, pre-tuned QV Engine strategies. You adjust a curated configuration instead of starting from a blank page.',
    run: call('setMode', 'it'),
  },
  {
    title: 'Analyzer',
    icon: 'analyse',
    text: 'Read any MT5 backtest in depth: trade-by-trade breakdown, TP/SL behaviour, Monte Carlo, walk-forward, regime analysis and optimiser passes.',
    run: call('go', 'analyser'),
  },
];

export const homePage = (): Html => html`<div class="home">
  <div class="home-chips">
    ${button(html`▶ Quick Tour`, { action: call('openQuickTour'), title: 'A short narrated tour of the three workspaces' })}
    ${button('Guides', { action: call('qvOpenGuides', 'gapp'), title: 'The App User Guide and the Engine Installation Guide' })}
  </div>
  <h1>Build. Analyse. Deploy.<br><em>Smarter Trading Starts Here.</em></h1>
  <p class="home-lead">QV-Roruduzev combines powerful strategy building, custom generation and deep analysis - all in one place.</p>
  ${notice(html`<strong>Risk disclaimer:</strong> Trading on margin carries a high risk of loss. Past backtest performance does not indicate future results. Nothing here is financial advice — use at your own risk.`, 'amber')}
  <div class="home-cards">${CARDS.map(
    ({ title, icon: name, text, run }) =>
      html`<button type="button" class="home-card"${run}>${icon(name)}<span class="home-card-title">${title}</span><span>${text}</span></button>`,
  )}</div>
  <p class="home-foot">${button('Review Terms', { kind: 'quiet', action: call('reviewTerms') })}</p>
</div>`;
