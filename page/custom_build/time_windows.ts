import type { Option } from '../base/components';
import { input } from '../base/components';
import { byId, element } from '../base/dom';
import { type Html, html } from '../base/html';
import { publish } from '../base/publish';
import type { WindowBox } from '../strategy/read_rows';
import { radios } from './form';
import { rowField, rowHead } from './row_parts';

declare global {
  interface PageNames {
    addTimeWindow: () => void;
  }
}

/** Class, caption, start value and highest value of each box. */
const BOXES: readonly (readonly [WindowBox, caption: string, value: number, max: number])[] = [
  ['time-start-hour', 'Start Hour', 11, 23],
  ['time-start-min', 'Start Min', 30, 59],
  ['time-end-hour', 'End Hour', 13, 23],
  ['time-end-min', 'End Min', 0, 59],
];

const ACTIONS: readonly Option[] = [
  ['trade', 'Trade During This Time'],
  ['noTrade', 'Do NOT Trade During This Time'],
];

const timeWindow = (n: number): Html => html`<div class="condition-row" id="timeWindow${n}">
  ${rowHead(`Window ${n}`)}
  <div class="row-window">
    ${BOXES.map(([role, caption, value, max]) => {
      const id = `timeWindow${n}-${role}`;
      return rowField(caption, id, input({ type: 'number', id, class: role, value, min: 0, max }));
    })}
    ${radios(`timeWindow${n}Action`, { value: 'trade', list: ACTIONS })}
  </div>
  <p class="fh">Times in Broker Server Time (MT5)</p>
</div>`;

/** The last number given to a window. */
let last = 0;

export function clearTimeWindows(): void {
  byId('customTimeWindows')?.replaceChildren();
  last = 0;
}

export const loadTimeWindows = (): void =>
  publish({ addTimeWindow: () => byId('customTimeWindows')?.append(element(timeWindow(++last))) });
