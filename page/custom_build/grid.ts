/** The tables of grid tiers, one for each direction. A row's number is always its place in the table. */

import { all, byId, element } from '../base/dom';
import { publish } from '../base/publish';
import { number, text, whole } from '../strategy/readings';
import { type GridTier, SIDES, type Side } from '../strategy/records';
import { GRID_FIELDS, gridRow, type TierValues } from './grid_row';

declare global {
  interface PageNames {
    /** The rows that each direction starts with. */
    gridDefaults: Record<Side, TierValues[]>;
    gridMakeRow: (side: Side, index: number, values: TierValues) => HTMLElement;
    gridAddRow: (side: Side, values?: TierValues) => void;
    /** Without a button: the row of the button that was pressed. */
    gridRemoveRow: (this: unknown, button: Element | null, side: Side) => void;
    gridRenumber: (side: Side) => void;
    gridOnTP1PctChange: (input: HTMLInputElement) => void;
    gridUpdateSpacingLabels: (side: Side) => void;
    /** The tiers with at least one position. */
    gridGetTiers: (side: Side) => GridTier[];
    gridInit: () => void;
  }
}

/** The generated EA keeps this many levels of a direction. */
const MOST_LEVELS = 50;

const START: TierValues[] = [
  { count: 4, spacing: 30, lot: 0.8, tp1: 500, sl1: 0, tp2: 1000, sl2: 0 },
  { count: 4, spacing: 40, lot: 0.4, tp1: 500, sl1: 0, tp2: 1000, sl2: 0 },
  { count: 4, spacing: 50, lot: 0.2, tp1: 500, sl1: 0, tp2: 1000, sl2: 0 },
];

const table = (side: Side) => byId(`${side}GridRows`);
export const gridRows = (side: Side): HTMLElement[] => all(`#${side}GridRows > .grid-row`);
const cell = (row: Element, name: string) => row.querySelector<HTMLInputElement>(`[data-field="${name}"]`)!;

/** What TP1 leaves of a position closes at TP2; when it leaves nothing, TP2 and SL2 have no meaning. */
function splitPosition(row: Element): void {
  const first = Number.parseInt(cell(row, 'TP1Pct').value, 10) || 0;
  const rest = cell(row, 'TP2Pct');
  rest.value = String(Math.max(0, 100 - first));
  rest.classList.toggle('dimmed', first >= 100);
  for (const name of ['TP2', 'SL2']) cell(row, name).disabled = first >= 100;
}

/** Gives a row the number of its place: the reader finds every figure by it. */
function numberRow(row: HTMLElement, side: Side, n: number): void {
  row.id = `${side}GridRow${n}`;
  row.querySelector('.grid-label')!.textContent = `R${n}`;
  for (const { name, title } of GRID_FIELDS) {
    const input = cell(row, name);
    input.id = `${side}GridTier${n}${name}`;
    input.setAttribute('aria-label', `R${n} ${title}`);
  }
}

function gridMakeRow(side: Side, index: number, values: TierValues): HTMLElement {
  const row = element(gridRow(side, values));
  numberRow(row, side, index + 1);
  splitPosition(row);
  followSpacing(side, [row]);
  return row;
}

function gridRenumber(side: Side): void {
  for (const [index, row] of gridRows(side).entries()) numberRow(row, side, index + 1);
}

function gridAddRow(side: Side, values?: TierValues): void {
  const rows = gridRows(side).length;
  const lot = Math.max(0.01, Math.round(80 / (rows + 1)) / 100);
  const next = { count: 4, spacing: 30 + 10 * rows, lot, tp1: 500, sl1: 200, tp2: 1000, sl2: 400 };
  table(side)?.append(gridMakeRow(side, rows, values ?? next));
  gridRenumber(side);
  followGrid();
}

function gridRemoveRow(this: unknown, button: Element | null, side: Side): void {
  if (gridRows(side).length <= 1) {
    window.showToast('⚠️ At least one row is required', 'rd');
    return;
  }
  (button ?? (this as Element)).closest('.grid-row')?.remove();
  gridRenumber(side);
  followGrid();
}

function followSpacing(side: Side, rows = gridRows(side)): void {
  const title = text(`${side}GridSpacingMethod`) === 'usd' ? 'USD' : 'Pips';
  for (const row of rows) cell(row, 'Spacing').title = title;
}

/** Says so when a direction asks for more levels than the EA keeps. */
export function followGrid(): void {
  for (const side of SIDES) {
    followSpacing(side);
    const levels = gridGetTiers(side).reduce((sum, { count }) => sum + count, 0);
    const warning = byId(`${side}GridTooMany`);
    if (!warning) continue;
    warning.hidden = levels <= MOST_LEVELS;
    warning.textContent = `These rows ask for ${levels} positions. The generated EA keeps the first ${MOST_LEVELS}.`;
  }
}

function gridGetTiers(side: Side): GridTier[] {
  const tiers = gridRows(side).map((_, index): GridTier => {
    const id = (name: string) => `${side}GridTier${index + 1}${name}`;
    const tp1Pct = whole(id('TP1Pct')) || 50;
    const split = tp1Pct < 100;
    return {
      count: whole(id('Count')),
      spacing: number(id('Spacing')) || 30,
      lotSize: number(id('LotSize')) || 0.1,
      tp1: whole(id('TP1')),
      sl1: whole(id('SL1')),
      tp2: split ? whole(id('TP2')) : 0,
      sl2: split ? whole(id('SL2')) : 0,
      tp1Pct,
      tp2Pct: Math.max(0, 100 - tp1Pct),
    };
  });
  return tiers.filter(({ count }) => count > 0);
}

/** Puts saved tiers in the place of a direction's rows. */
export function fillGrid(side: Side, tiers: readonly Record<string, unknown>[]): void {
  const rows = tiers.map(({ lotSize, ...tier }, index) => gridMakeRow(side, index, { ...tier, lot: lotSize }));
  table(side)?.replaceChildren(...rows);
}

/** Keeps the rows, but none of them opens a position. */
export const emptyGrid = (side: Side): void => {
  for (const row of gridRows(side)) cell(row, 'Count').value = '0';
};

export function loadGrid(): void {
  publish({
    gridDefaults: { buy: START, sell: START },
    gridMakeRow,
    gridAddRow,
    gridRemoveRow,
    gridRenumber,
    gridOnTP1PctChange: (input: Element) => splitPosition(input.closest('.grid-row')!),
    gridUpdateSpacingLabels: followSpacing,
    gridGetTiers,
    gridInit() {
      for (const side of SIDES)
        if (!gridRows(side).length) for (const values of window.gridDefaults[side]) gridAddRow(side, values);
    },
  });
  for (const side of SIDES)
    table(side)?.addEventListener('input', ({ target }) => {
      const input = target as HTMLInputElement;
      if (input.dataset.field === 'TP1Pct') splitPosition(input.closest('.grid-row')!);
    });
}
