/** How a node of the strategy flow looks. */
import { call } from '../base/call';
import { badge } from '../base/components';
import { type Html, html, type Value } from '../base/html';

interface States {
  active?: boolean;
  disabled?: boolean;
  /** The node's lists hold advanced conditions. */
  advanced?: boolean;
}

const printMark = (mark?: boolean | string): Html | string => {
  if (mark === undefined) return '';
  return typeof mark === 'string' ? badge(mark, 'blue') : badge(mark ? 'ON' : 'OFF', mark ? 'green' : 'red');
};

/** `mark`: true is ON, false is OFF, a text informs. A node with a page leads there. */
export function makeNode(
  icon: string,
  title: string,
  chips: readonly Value[],
  mark?: boolean | string,
  page?: string,
  { active, disabled, advanced }: States = {},
): Html {
  const names = ['flow-node', active && 'active', disabled && 'disabled', advanced && 'advanced'].filter(Boolean);
  const body = html`<span class="flow-head"><span class="flow-icon" aria-hidden="true">${icon}</span><strong>${title}</strong>${printMark(mark)}</span>
    ${advanced && html`<span class="flow-adv">ADV</span>`}
    <span class="flow-chips">${chips.map((chip) => html`<span class="flow-chip">${chip}</span>`)}</span>`;
  return page
    ? html`<button type="button" class="${names.join(' ')}"${call('flowNavTo', page)}>${body}</button>`
    : html`<div class="${names.join(' ')}">${body}</div>`;
}

export const chip = (label: string, value: Value): Html => html`${label} <b>${value}</b>`;
/** The chips whose condition holds, or what the node says instead. */
export const chips = (list: readonly (Html | false)[], otherwise: string): readonly Value[] => {
  const said = list.filter((one) => one !== false);
  return said.length ? said : [otherwise];
};
