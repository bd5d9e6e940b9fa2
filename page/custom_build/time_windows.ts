import { input } from '../base/components';
import { all, byId, element } from '../base/dom';
import { attributes, type Html, html } from '../base/html';
import { publish } from '../base/publish';
import type { TimeWindow } from '../strategy/records';
import { rowField, rowHead } from './row_parts';

declare global {
  interface PageNames {
    /** The last number given to a time window. */
    timeWindowCount: number;
    addTimeWindow: () => void;
  }
}

/** Whether the EA trades in these hours or keeps out of them. */
export const tradeOrNot = (name: string, trade: string, noTrade: string): Html => {
  const radio = (value: string, words: string, checked: boolean) =>
    html`<label class="tick"><input type="radio"${attributes({ name, value, checked })}><span>${words}</span></label>`;
  return html`<div class="ticks">${radio('trade', trade, true)}${radio('noTrade', noTrade, false)}</div>`;
};

/** Class, caption, start value and highest value of each box. */
const BOXES = [
  ['time-start-hour', 'Start Hour', 11, 23],
  ['time-start-min', 'Start Min', 30, 59],
  ['time-end-hour', 'End Hour', 13, 23],
  ['time-end-min', 'End Min', 0, 59],
] as const;

const timeWindow = (n: number): Html => html`<div class="condition-row" id="timeWindow${n}">
  ${rowHead(`Window ${n}`)}
  <div class="row-window">
    ${BOXES.map(([role, caption, value, max]) => {
      const id = `timeWindow${n}-${role}`;
      return rowField(caption, id, input({ type: 'number', id, class: role, value, min: 0, max }));
    })}
    ${tradeOrNot(`timeWindow${n}Action`, 'Trade During This Time', 'Do NOT Trade During This Time')}
  </div>
  <p class="fh">Times in Broker Server Time (MT5)</p>
</div>`;

/** An emptied box counts as 0. */
export const readTimeWindows = (): TimeWindow[] =>
  all('#customTimeWindows > .condition-row').map((row) => {
    const box = (role: (typeof BOXES)[number][0]) =>
      Number.parseInt(row.querySelector<HTMLInputElement>(`.${role}`)?.value ?? '', 10) || 0;
    const action = row.querySelector<HTMLInputElement>('[type=radio]:checked')?.value;
    return {
      startHour: box('time-start-hour'),
      startMin: box('time-start-min'),
      endHour: box('time-end-hour'),
      endMin: box('time-end-min'),
      action: action === 'trade' ? 'trade' : 'noTrade',
    };
  });

export function loadTimeWindows(): void {
  publish({
    timeWindowCount: 0,
    addTimeWindow: () => byId('customTimeWindows')?.append(element(timeWindow(++window.timeWindowCount))),
  });
}
