import { call } from '../../../base/call';
import { numberedSource } from '../../../base/code';
import { badge, button } from '../../../base/components';
import { twoDecimals, wholeMoney } from '../../../base/format';
import { type Html, html } from '../../../base/html';
import { outdatedNotice } from '../../../mql_tools/source_remarks';
import type { ReplayStats, SimulatedSource } from '../types';
import { usedUp } from '../views/results';
import type { Preset } from './preset';

/** What was written, below the toggles and views. */
export const outputCard = html`<section class="card" id="sim-mql-output" hidden>
  <header class="card-head"><h2 class="card-title" id="sim-out-title"></h2><div class="card-actions">
    ${button('🧪 Run in Strategy Lab', {
      title:
        'Stage these parameters as a Strategy Lab overlay and jump there — backtest the optimised configuration in-app before an MT5 re-run. Custom Build .sets only; the saved build config is never modified.',
      action: call('simRunInLab'),
    })}
    ${button('📄 Download .set for MT5 Tester', {
      title: 'Download the MT5 .set parameter file — load it in Strategy Tester → Expert Properties → Inputs → Load',
      action: call('simDownloadSetFile'),
    })}
    <span id="sim-src-btns">${button('📋 Copy Code', { action: call('simCopyMQL') })} ${button('⬇ Download .mq5', { id: 'sim-download', action: call('simDownloadMQL') })}</span>
  </div></header>
  ${outdatedNotice('sim-outdated')}
  <div id="sim-mql-summary"></div>
  ${numberedSource('sim-mql-code', 'What was written')}
</section>`;

type PresetChange = Preset['changes'][number];

function outcome({ kind, isWritten, isKept, inputs: [first], remark }: PresetChange): Html | false {
  if (isKept) return html`<span class="tone-amber">UNCHANGED — ${remark ?? 'the input has this value already'}</span>`;
  if (kind !== 'Note' && !isWritten)
    return html`<span class="tone-red">NOT APPLIED — ${first?.unfit ? `this EA has the input, but ${first.unfit}` : 'this EA has no such input'}</span>`;
  return !!remark && html`<span class="tone-amber">${remark}</span>`;
}

const KIND_TONES = { 'As traded': 'green', Estimated: 'amber', Note: 'grey' } as const;

const printChange = (change: PresetChange): Html =>
  html`<li><code>${change.param}</code> ${change.from} → <b>${change.to}</b> ${badge(change.kind, KIND_TONES[change.kind])} ${outcome(change)}</li>`;

const printLeftOut = (text: string): Html => html`<li><span class="tone-red">NOT APPLIED</span> — ${text}</li>`;

/** Lists what the patched source does. That can be more than in the preset, since code can do what no input does. */
const printSource = ({ applied, notApplied }: SimulatedSource, remark: Html): Html => html`
  <h3 class="section-title">In the patched source (.mq5)</h3>
  ${remark}
  <ul class="written">${applied.map(({ title, how }) => html`<li><b>${title}</b>: ${how}</li>`)}${notApplied.map(({ title, reason }) => printLeftOut(`${title}: ${reason}`))}</ul>`;

/** Lists what the written files change. `remark` is what else to know of the source. */
export function outputSummary(
  { written, changes, impossible, leftAlone }: Preset,
  source: SimulatedSource | undefined,
  sum: ReplayStats,
  remark: Html,
): Html {
  const total = changes.filter(({ kind }) => kind !== 'Note').length + impossible.length + leftAlone.length;
  return html`
    <p><b class="tone-${written ? 'green' : 'red'}">${written} of ${total} selected changes can be written into a .set for this EA. Your original EA is otherwise unchanged.</b></p>
    ${source && html`<h3 class="section-title">In the preset (.set)</h3>`}
    <ul class="written">${changes.map(printChange)}${impossible.map(printLeftOut)}${leftAlone.map((title) => printLeftOut(`${title}: the preset leaves this as it was tested`))}</ul>
    ${source && printSource(source, remark)}
    <div class="sum-of"><b>The Simulator's sum over the remaining trades:</b>
      <p>${sum.n ? `${wholeMoney(sum.profit)} net profit\u00a0|\u00a0${(sum.wr * 100).toFixed(1)}% WR\u00a0|\u00a0PF ${twoDecimals(sum.pf)}` : 'None: the toggles filter out every trade.'}</p>
      <p class="hint">${sum.wiped && `${usedUp(sum)} `}This figure is a what-if on the trade list, not a forecast. A re-run in the MT5 Strategy Tester with this .set is the result to trust.</p></div>`;
}
