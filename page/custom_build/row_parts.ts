/** What the rows that a trader adds have in common: conditions, advanced conditions, time windows. */
import { call } from '../base/call';
import { tick } from '../base/components';
import { type Html, html, type Value } from '../base/html';
import { publish } from '../base/publish';
import { TIMEFRAMES } from '../strategy/controls';
import type { Chooser } from '../strategy/read_conditions';

/** A caption above its control. The class is the mark by which the help badges find captions. */
export const rowField = (caption: Value, id: string, control: Html): Html =>
  html`<div class="row-field"><label class="form-label" for="${id}">${caption}</label>${control}</div>`;

export const rowHead = (title: string, more?: Value): Html =>
  html`<div class="row-head"><strong class="row-title">${title}</strong>${more}<button type="button" class="btn quiet small row-remove"${call('removeRow')}>✕ Remove</button></div>`;

/** Boxes for all timeframes, M5 ticked. Each row's boxes carry the class `tag`. */
export const timeframeBoxes = (tag: string): Html =>
  html`<div class="row-timeframes" role="group" aria-label="Timeframes">
    <label class="form-label">Timeframes <span class="aside">(Select Multiple)</span></label>
    ${TIMEFRAMES.map((timeframe) => tick(timeframe, { class: tag, value: timeframe, checked: timeframe === 'M5' }))}
  </div>`;

export function tickTimeframes(row: Element, tag: string, ticked: readonly unknown[]): void {
  for (const box of row.querySelectorAll<HTMLInputElement>(`.${tag}`)) box.checked = ticked.includes(box.value);
}

/** Writes what a file or another row holds; a list without that choice is left with none. */
export function setControl(control: Chooser | null, value: unknown): void {
  if (control && value !== undefined) control.value = String(value ?? '');
}

declare global {
  interface PageNames {
    /** Removes the row that holds the pressed button. */
    removeRow: (this: HTMLElement) => void;
  }
}

export const loadRowParts = (): void =>
  publish({
    removeRow() {
      this.closest('.condition-row')?.remove();
    },
  });
