/** Conditions that look at several bars or at the engine's market view, in a panel below each list. */

import { call } from '../base/call';
import { button } from '../base/components';
import { all, byId, element } from '../base/dom';
import { type Html, html } from '../base/html';
import { publish } from '../base/publish';
import { LIST_LABELS, STANDARD_LISTS, type StandardList } from '../strategy/condition_choices';
import type { AdvancedRecord } from '../strategy/records';
import { buildAdvancedRow, fillAdvancedRow, readAdvancedRow } from './advanced_row';

declare global {
  interface PageNames {
    /** The last number given to an advanced row of each list. */
    advCounts: Record<StandardList, number>;
    advInstallSections: () => void;
    addAdvCondition: (type: StandardList) => void;
    readAdvConditions: (type: string) => AdvancedRecord[];
  }
}

/** Adds a row and writes saved values into it, if there are any. */
export function addAdvancedRow(list: StandardList, values?: Record<string, unknown>): void {
  const n = ++window.advCounts[list];
  const row = buildAdvancedRow(list, n);
  byId(`${list}AdvConditions`)?.append(row);
  if (values) fillAdvancedRow(row, n, list, values);
}

export const advancedRows = (list: string): HTMLElement[] => all(`#${list}AdvConditions > .condition-row`);

/** Lists without a panel have none. */
export const readAdvConditions = (list: string): AdvancedRecord[] =>
  advancedRows(list).flatMap((row) => readAdvancedRow(row, list));

const panel = (list: StandardList): Html => html`<div class="section advanced-section" id="${list}AdvSection">
  <h3 class="section-title">Advanced ${LIST_LABELS[list]} Conditions</h3>
  <p class="hint">Multi-bar functions the standard rows cannot express — N-bar extreme departure, value change over a span, and price travel measured across an indicator transition. <strong>Each row names its own indicator and component</strong> and joins the standard chain through its own AND/OR connector.</p>
  <div class="row-list" id="${list}AdvConditions"></div>
  ${button(`+ Add Advanced ${LIST_LABELS[list]} Condition`, { action: call('addAdvCondition', list) })}
</div>`;

/** Puts a panel below the add button of each list that has none yet. */
function advInstallSections(): void {
  for (const list of STANDARD_LISTS) {
    const rows = byId(`${list}Conditions`);
    if (!rows || byId(`${list}AdvConditions`)) continue;
    const next = rows.nextElementSibling;
    (next?.matches('button') ? next : rows).after(element(panel(list)));
  }
}

export function loadAdvancedRows(): void {
  publish({
    advCounts: { buyEntry: 0, sellEntry: 0, buyExit: 0, sellExit: 0 },
    advInstallSections,
    addAdvCondition: (type: StandardList) => addAdvancedRow(type),
    readAdvConditions,
  });
}
