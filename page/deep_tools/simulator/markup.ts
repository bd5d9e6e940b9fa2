import { call } from '../../base/call';
import { chartBox } from '../../base/charts/chart_box';
import { button, empty, helpIf, helpOn, input, notice, select, tick } from '../../base/components';
import { DAY_NAMES } from '../../base/format';
import { attributes, type Html, html, type Value } from '../../base/html';
import { tipOf } from '../../tips';
import { firstStep, pageHead } from '../head';
import { outputCard } from './output/card';
import { AS_TRADED, ESTIMATED, type ToggleField, type ToggleRow } from './toggles';

const ABOUT =
  'Take trades out of the loaded trade list, or cap them, and see what the money adds up to — a what-if view, not a re-run of the strategy';

const LIMITS = html`<p class="page-limits"><b>How this works:</b> the simulator takes trades out of the loaded trade list, or caps them, and adds the money up again without re-running the strategy. The toggles under “As traded” show exactly what the removed trades made; the “Estimated” toggles assume the remaining trades would not have changed, so they are an upper bound to be tested in the Strategy Lab or the MT5 Strategy Tester.</p>`;

const ENGINE = notice(
  html`<strong>This report comes from an Davoduzired Aderire engine.</strong> The toggles below still show what groups of trades made, but none of them can be written into a .set for an engine, so no .set file is offered. An engine's settings are tested as a set: change them on the Davoduzired Aderire page and test the change in the Strategy Lab.`,
  'amber',
  { id: 'sim-engine-note', hidden: true },
);

const printField = ({ id, label, unit, hint, ...bounds }: ToggleField): Html => {
  const type = bounds.step ? 'number' : 'text';
  return html`<label for="sim-val-${id}">${label}${helpIf(tipOf(`sim-val-${id}`))}</label>${input({ id: `sim-val-${id}`, type, class: type === 'text' ? 'long' : undefined, placeholder: hint, ...bounds })}${unit && html`<span>${unit}</span>`}`;
};

/** The controls of toggles that have no field: ticks for the days, a list for the side. */
const OWN_CONTROLS: Partial<Record<ToggleRow['key'], Html>> = {
  dow: html`<span>Block:</span>${DAY_NAMES.map((day) => tick(day, { id: `sim-dow-${day}`, tip: tipOf(`sim-dow-${day}`) }))}`,
  dir: html`<label for="sim-val-dir">Keep only:${helpIf(tipOf('sim-val-dir'))}</label>${select({
    id: 'sim-val-dir',
    list: [
      ['buy', 'BUY only'],
      ['sell', 'SELL only'],
    ],
  })}`,
};

/** Places for what the report says about a toggle. */
const NOTES: Partial<Record<ToggleRow['key'], Html>> = {
  lot: html`<p class="remark" id="sim-lot-note" hidden></p>`,
  daily: html`<p class="remark" id="sim-daily-note" hidden></p>`,
  tp: html`<p class="sim-unit" id="sim-unit-note-tp"></p>`,
  sl: html`<p class="sim-unit" id="sim-unit-note-sl"></p>`,
};

const printToggle = ({ key, title, badge, label, about, fields = [] }: ToggleRow): Html =>
  html`<div class="sim-toggle-row">
    <label class="sim-tog"><input type="checkbox" role="switch" class="sw"${attributes({ id: `sim-chk-${key}`, 'aria-label': title })}></label>
    <div class="sim-tog-info">
      <h3><label for="sim-chk-${key}">${title}</label> <small>${badge}</small></h3>
      <p class="sim-tog-label">${label} ${helpOn(title, about)}</p>
      <div class="sim-tog-input">${OWN_CONTROLS[key] ?? fields.map(printField)}</div>
      ${NOTES[key]}
    </div>
  </div>`;

const column = (title: string, toggles: readonly ToggleRow[]): Html =>
  html`<div><h2 class="card-title">${title}</h2>${toggles.map(printToggle)}</div>`;

/** The simulated results. They stay in view while the toggles and views below them are scrolled. */
const results = html`<section class="card impact" id="sim-sticky-kpi">
  <header class="card-head">
    <h2 class="card-title">Simulated Results vs Original</h2><span id="sim-active-count" role="status"></span>
    <div class="card-actions">
      ${button('↺ Reset All', { small: true, kind: 'quiet', action: call('simReset') })}
      ${button('✅ All “as traded” toggles → .set for MT5 Tester', {
        id: 'sim-btn-set-all',
        small: true,
        title: 'Switch on the hour, weekday, daily-loss and consecutive-loss toggles and download the .set file',
        action: call('simGenerateSet', true),
      })}
      ${button('⬇ Selected → .set for MT5 Tester', {
        id: 'sim-btn-set-sel',
        small: true,
        title:
          'Download an MT5 .set file with your selected parameters. Load it in Strategy Tester → your original EA runs with new settings.',
        action: call('simGenerateSet', false),
      })}
    </div>
  </header>
  <div id="sim-kpi-grid" class="before-after"></div>
  <p id="sim-summary-note"></p>
</section>`;

const part = (title: Value, id: string, more: Value = ''): Html =>
  html`<section><h2 class="card-title">${title}</h2>${more}<div id="${id}"></div></section>`;

const curve = html`<div class="card gain">
  <section><h2 class="card-title">Equity Curve — Original vs Simulated</h2>
    ${chartBox('sim-equity-chart', 'Balance of the loaded backtest and of the trades left in', { note: '', height: 280 })}</section>
  <div>
    <section id="sim-confidence-bands" hidden></section>
    ${part('Per-Optimisation Impact Breakdown', 'sim-breakdown')}
  </div>
</div>`;

const times = html`<div class="card when">
  ${part(html`24-Hour Heatmap — Simulated <small>Blocked hours shown greyed out</small>`, 'sim-heatmap')}
  ${part('Session Analysis — Simulated', 'sim-sessions')}
  ${part('Day of Week — Simulated', 'sim-dow')}
  ${part('Filtered Trade Summary', 'sim-trade-summary', html`<p class="hint" id="sim-trade-count"></p>`)}
</div>`;

export const simulatorPage = (): Html => html`
  ${pageHead('Optimisation Impact Simulator', html`<p>${ABOUT}</p>`)}
  ${firstStep('sim-no-data', 'Run Deep Analysis first to enable the Optimisation Impact Simulator.', 'Deep Analysis', 'anl-page-deep')}
  <section class="card" id="sim-no-trades" hidden>${empty('This test made no trades.')}</section>
  <div id="sim-content" hidden>
    ${LIMITS}${ENGINE}
    <div class="tuning">
      ${results}
      <section class="card toggle-columns" id="sim-toggles">
        ${column('As traded — what the removed trades made', AS_TRADED)}
        ${column('Estimated — an upper bound, not a forecast', ESTIMATED)}
      </section>
      ${curve}${times}
    </div>
    ${outputCard}
  </div>`;
