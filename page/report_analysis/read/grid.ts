import type { Steps } from '../../base/give_way';

/** A report cell by cell, in the positions that it has in the report. */
export type Cell = string | number | null | undefined;
export type Row = readonly Cell[];
export type Grid = readonly Row[];

/** Neither empty nor the number 0. */
export const filled = (cell: Cell): cell is string | number =>
  cell !== undefined && cell !== null && cell !== '' && cell !== 0;

export const textOf = (cell: Cell): string => (filled(cell) ? String(cell) : '');

/**
 * "10 000.00": the terminal groups thousands with a blank, of several kinds. Its workbooks have spreadsheet programs
 * write a smaller loss as "- 471.16".
 */
const ungrouped = (text: string): string =>
  text.replace(/(?<=\d)[ \u00a0\u202f\u2009](?=\d{3}(?!\d))/g, '').replace(/^\s*[-\u2212]\s*(?=[\d.])/, '-');

/** Arabic has a sign of its own for it. */
const COMMA = /[,\u066b]/;
const WITH_COMMA = /^\s*[-\u2212]?[\d\s.]*[,\u066b]\d+$/;
/** Three digits may as well be thousands. */
const DECIMAL_COMMA = /\u066b|,(\d{1,2}|\d{4,})$/;

/** Spreadsheet programs save numbers as their user writes them, such as "1 234,56": back to the terminal's "1 234.56". */
export function* withDecimalPoints(grid: Grid): Steps<Grid> {
  const hasComma = (cell: Cell): cell is string =>
    typeof cell === 'string' && COMMA.test(cell) && WITH_COMMA.test(cell);
  const withPoint = (cell: Cell) => (hasComma(cell) ? cell.replaceAll('.', '').replace(COMMA, '.') : cell);
  let hasDecimals = false;
  for (const row of grid) {
    yield;
    hasDecimals ||= row.some((cell) => hasComma(cell) && DECIMAL_COMMA.test(cell));
  }
  if (!hasDecimals) return grid;
  const changed: Row[] = [];
  for (const row of grid) {
    yield;
    changed.push(row.map(withPoint));
  }
  return changed;
}

/** Elsewhere thousands are grouped by commas: "11,910.00". A decimal comma is a point by now. */
const COMMAS = /^\s*[+-]?[1-9]\d{0,2}(?:,\d{3})+(?![\d,])/;

const PLAIN_NUMBER = /^-?\d+(?:\.\d+)?$/;

/** A number, or the one at the start of a text: "0.10 / 0.10" gives 0.1. `NaN` when there is none. */
export function leadingNumber(cell: Cell): number {
  // Of a long report's million cells, nearly all are like this.
  if (typeof cell === 'number' || PLAIN_NUMBER.test(cell ?? '')) return Number(cell);
  const text = ungrouped(String(cell ?? '')).replace(COMMAS, (number) => number.replaceAll(',', ''));
  return Number(/^\s*([+-]?(?:\d+\.?\d*|\.\d+))/.exec(text)?.[1] ?? Number.NaN);
}

/** The first number anywhere in a statistic; 0 when there is none. */
export function anyNumber(cell: Cell): number {
  if (typeof cell === 'number') return cell;
  return Number(/-?\d+(?:\.\d*)?/.exec(ungrouped(String(cell ?? '')).replaceAll(',', ''))?.[0] ?? 0);
}

/** The percentage in a statistic, first the one in brackets: "41 031.91 (24.90%)" gives 24.9. */
export function extractPercent(value: Cell): number {
  const text = String(value ?? '');
  const found = /\(\s*([\d.-]+)\s*%\s*\)/.exec(text) ?? /([\d.-]+)\s*%/.exec(text);
  return (found ? leadingNumber(found[1]) : anyNumber(text)) || 0;
}
