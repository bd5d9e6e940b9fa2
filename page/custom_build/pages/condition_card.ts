import { call } from '../../base/call';
import { button, card, helpIf } from '../../base/components';
import { type Html, html, type Value } from '../../base/html';
import { CONTROLS } from '../../strategy/all_controls';
import { LIST_LABELS, type StandardList } from '../../strategy/conditions/choices';
import { tipOf } from '../../tips';
import { control } from '../form';
import { remarksAt } from '../notices/remarks';

/** One of the four condition lists: its rows, the button for more, and the box for the trader's own code. */
export function conditionCard({
  list,
  note,
  codeNote,
  example,
}: {
  list: StandardList;
  note: string;
  codeNote: Value;
  /** Shown in the empty code box. */
  example: string;
}): Html {
  const label = LIST_LABELS[list];
  const [side, kind] = label.split(' ') as ['BUY' | 'SELL', 'Entry' | 'Exit'];
  const mirror = button(`⇄ Mirror BUY ${kind} Conditions`, {
    small: true,
    title: `Replace the SELL ${kind} conditions with a mirrored copy of the BUY ${kind} conditions (operators inverted: > ↔ <, crosses swapped)`,
    action: call('mirrorBuyConditions', kind),
  });
  const box = `${list}Manual` as const;
  return card({
    title: `${label} Conditions`,
    actions: side === 'SELL' && mirror,
    body: html`${kind === 'Entry' && html`<p class="remark when-empty">Without a condition, the EA takes every chance to ${side}.</p>`}
      <div class="row-list" id="${list}Conditions"></div>
      <div class="row-add">
        ${button(`+ Add ${label} Condition`, { action: call('addCondition', list) })}
        <p class="hint"><strong>${kind} Conditions Builder:</strong> ${note}</p>
        ${remarksAt(list)}
      </div>
      <div class="section code-box">
        <label class="ipt" for="${box}">${CONTROLS[box].label}${helpIf(tipOf(box))}</label>
        <p class="hint">${codeNote}</p>
        ${control(box, { rows: 5, placeholder: example })}
        ${remarksAt(box)}
      </div>`,
  });
}
