/** The lists of condition rows: adding, reading, filling, emptying and mirroring them. */

import { all, byId } from '../base/dom';
import { publish } from '../base/publish';
import { COMPONENTS, type ListKey, type StandardList } from '../strategy/condition_choices';
import type { AdvancedRecord, ConditionRecord } from '../strategy/records';
import { addAdvancedRow, readAdvConditions } from './advanced_rows';
import { buildRow, fillRow, offerComponents, offerOperand, readRow } from './condition_row';

declare global {
  interface PageNames {
    componentsByIndicator: Record<string, readonly string[]>;
    /** The last number given to a row of each list. */
    counts: Record<StandardList, number>;
    addCondition: (type: StandardList) => void;
    updateComponents: (indicator: HTMLSelectElement, type: string, num: number) => void;
    updateCompareOptions: (compareType: HTMLSelectElement, type: string, num: number) => void;
    /** A list's conditions, one record for each timeframe: standard rows first, then advanced ones. */
    readConditions: (type: ListKey) => (ConditionRecord | AdvancedRecord)[];
    mirrorBuyConditions: (kind: 'Entry' | 'Exit') => void;
  }
}

export const conditionRows = (list: ListKey): HTMLElement[] => all(`#${list}Conditions > .condition-row`);

function appendRow(list: StandardList): [row: HTMLElement, n: number] {
  const n = ++window.counts[list];
  const row = buildRow(list, n);
  byId(`${list}Conditions`)?.append(row);
  return [row, n];
}

export function readConditions(list: ListKey): (ConditionRecord | AdvancedRecord)[] {
  const standard = conditionRows(list).flatMap((row) => {
    const { timeframes, ...condition } = readRow(row, list);
    return timeframes.map((timeframe) => ({ timeframe, ...condition }));
  });
  return [...standard, ...readAdvConditions(list)];
}

/** Empties the rows and the advanced panel of a list. */
export function clearConditions(list: ListKey): void {
  for (const place of [byId(`${list}Conditions`), byId(`${list}AdvConditions`)]) place?.replaceChildren();
  if (list in window.counts) window.counts[list as StandardList] = 0;
}

/** Puts saved conditions in the place of a list's own. Each record becomes a row with one timeframe. */
export function fillConditions(list: StandardList, records: readonly Record<string, unknown>[]): void {
  clearConditions(list);
  for (const { timeframe, ...values } of records) {
    if ('advType' in values) addAdvancedRow(list, { timeframes: [timeframe], ...values });
    else fillRow(...appendRow(list), list, { timeframes: [timeframe], ...values });
  }
}

const OPPOSITE: Record<string, string> = {
  '>': '<',
  '<': '>',
  '>=': '<=',
  '<=': '>=',
  crosses_above: 'crosses_below',
  crosses_below: 'crosses_above',
};

/** Replaces the SELL rows of a page with its BUY rows, each operator turned round. */
function mirrorBuyConditions(kind: 'Entry' | 'Exit'): void {
  const target = byId(`sell${kind}Conditions`);
  if (!target) return;
  const rows = conditionRows(`buy${kind}`).map((row) => readRow(row, `buy${kind}`));
  if (!rows.length) {
    window.showToast(`No BUY ${kind} conditions to mirror yet - add them on the BUY side first.`, 'rd');
    return;
  }
  target.replaceChildren();
  for (const row of rows)
    fillRow(...appendRow(`sell${kind}`), `sell${kind}`, { ...row, operator: OPPOSITE[row.operator] ?? row.operator });
  const conditions = `${rows.length} BUY ${kind} condition${rows.length > 1 ? 's' : ''}`;
  window.showToast(
    `⇄ Mirrored ${conditions} to SELL - operators inverted. Review any fixed thresholds (they are not flipped).`,
    'gr',
  );
}

export function loadConditionRows(): void {
  publish({
    componentsByIndicator: COMPONENTS,
    counts: { buyEntry: 0, sellEntry: 0, buyExit: 0, sellExit: 0 },
    addCondition: (type: StandardList) => void appendRow(type),
    updateComponents: offerComponents,
    updateCompareOptions: offerOperand,
    readConditions,
    mirrorBuyConditions,
  });
}
