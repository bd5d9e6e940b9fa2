import { call } from '../../../base/call';
import { numberedSource } from '../../../base/code';
import { button, card, facts, notice } from '../../../base/components';
import { money } from '../../../base/format';
import { type Html, html } from '../../../base/html';
import { PRIORITIES } from '../../../base/recommendations';
import type { PatchRecord } from '../../source/changes/patch_record';
import { gainsOf } from '../changes';
import type { Optimised, Projection } from './types';

/** What Generate wrote, and beside it what it did to the source. */
export const outputCard = (): Html =>
  card({
    id: 'opt-output',
    hidden: true,
    title: '✅ Optimised MQL5 Generated',
    actions: html`${button('📋 Copy Code', { action: call('copyOptOutput') })}${button('⬇ Download .mq5', { kind: 'primary', action: call('downloadOptMQL') })}`,
    body: html`<div class="written-source"><div id="opt-log" class="opt-log"></div>${numberedSource('opt-output-code', 'Optimised source')}</div>`,
  });

const projected = ({ net, gain, projected: total, percent }: Projection): Html => html`<section>
  <h3 class="section-title">📈 Estimated P&L Projection</h3>
  ${facts([
    ['Original P&L', money(net)],
    ['Est. Improvement', `+${money(gain)} (+${percent}%)`],
    ['Projected P&L', money(total)],
  ])}
  ${notice('⚠️ Estimate based on filtering bad hours/days/holds from your trade data. Parameter changes require a new backtest to validate precisely.', 'amber')}
</section>`;

const fixed = (names: readonly string[]): Html =>
  notice(
    html`<strong>🔧 Duplicate inputs auto-fixed</strong><br>The following variables were declared more than once (usually from running the optimiser on an already-optimised file). Earlier declarations were removed; the latest values are kept: ${names.join(', ')}`,
  );

function appliedList(applied: readonly PatchRecord[]): Html {
  const gains = gainsOf(applied);
  return html`<ul class="opt-applied">${applied.map(({ id, priority, category, title }) => {
    const { icon = '', tone = 'grey' } = PRIORITIES[priority] ?? {};
    const gain = gains.get(id)!;
    return html`<li title="${title}"><span class="dot tone-${tone}">${icon}</span>${category}${gain > 0 && html`<b>+${money(gain)}</b>`}</li>`;
  })}</ul>`;
}

export const changeLog = ({ applied, warnings, duplicates, projection }: Optimised): Html => html`
  ${
    warnings.length
      ? notice(`⚠️ ${warnings.length} warning(s): ${warnings.join(' | ')}`, 'amber')
      : html`<p class="opt-done">✅ ${applied.length} optimisations applied — 0 errors detected</p>`
  }
  ${duplicates.length > 0 && fixed(duplicates)}
  ${appliedList(applied)}
  ${projection && projected(projection)}`;
