import { call } from '../../../base/call';
import { numberedSource } from '../../../base/code';
import { button, card, facts, notice } from '../../../base/components';
import { money, several } from '../../../base/format';
import { type Html, html } from '../../../base/html';
import { PRIORITIES } from '../../../base/recommendations';
import type { PatchRecord } from '../../source/changes/patch_record';
import { outdatedNotice } from '../../source_remarks';
import { AT_BEST, gainsOf, optimises, shortTitle } from '../changes';
import type { Optimised, Projection } from './types';

/** What Generate wrote, and beside it what it did to the source. */
export const outputCard = (): Html =>
  card({
    id: 'opt-output',
    hidden: true,
    title: html`<span id="opt-output-title"></span>`,
    actions: html`${button('📋 Copy Code', { action: call('copyOptOutput') })}${button('⬇ Download .mq5', { id: 'opt-download', action: call('downloadOptMQL') })}`,
    body: html`${outdatedNotice('opt-outdated')}<div class="written-source"><div id="opt-log" class="opt-log"></div>${numberedSource('opt-output-code', 'Optimised source')}</div>`,
  });

const CAUTION =
  '⚠️ Estimate based on filtering bad hours/days/holds from your trade data. Parameter changes require a new backtest to validate precisely.';

const projected = (
  { net, gain, projected: total, percent }: Projection,
  applied: readonly PatchRecord[],
): Html => html`<section>
  <h3 class="section-title">📈 Estimated P&L Projection</h3>
  ${facts([
    ['Original P&L', money(net)],
    ['Est. Improvement', `+${money(gain)} (+${percent}%)`],
    ['Projected P&L', money(total)],
  ])}
  ${notice(html`${CAUTION}${applied.some(({ isAtBest }) => isAtBest) && html` ${AT_BEST}`}`, 'amber')}
</section>`;

const fixed = (names: readonly string[]): Html =>
  notice(
    html`<strong>🔧 Duplicate inputs auto-fixed</strong><br>The following variables were declared more than once (usually from running the optimiser on an already-optimised file). Earlier declarations were removed; the latest values are kept: ${names.join(', ')}`,
  );

function appliedList(applied: readonly PatchRecord[]): Html {
  const gains = gainsOf(applied);
  return html`<ul class="opt-applied">${applied.map((change) => {
    const { icon = '', tone = 'grey' } = PRIORITIES[change.priority] ?? {};
    const gain = gains.get(change.id)!;
    return html`<li title="${change.title}"><span class="dot tone-${tone}">${icon}</span>${shortTitle(change)}${gain > 0 && html`<b>+${money(gain)}</b>`}</li>`;
  })}</ul>`;
}

function outcome({ applied, duplicates }: Optimised): Html {
  if (optimises(applied))
    return html`<p class="opt-done">✅ ${several(applied.length, 'optimisation')} applied — 0 errors detected</p>`;
  const rest = applied.length ? 'only the version number is new' : 'the source is as you gave it';
  return html`<p>No optimisation applied${!duplicates.length && `: ${rest}`}.</p>`;
}

/** Says what was done to the source. `remark` is what else to know of the file. */
export const changeLog = (result: Optimised, remark: Html): Html => {
  const { applied, warnings, duplicates, projection } = result;
  return html`
  ${warnings.length > 0 && notice(`⚠️ ${several(warnings.length, 'warning')}: ${warnings.join(' | ')}`, 'amber')}
  ${remark}
  ${duplicates.length > 0 && fixed(duplicates)}
  <div class="opt-outcome">
    ${(!warnings.length || !optimises(applied)) && outcome(result)}
    ${appliedList(applied)}
    ${projection && projected(projection, applied)}</div>`;
};
