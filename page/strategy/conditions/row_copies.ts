import { TIMEFRAMES } from '../timeframes';

/** A condition record, or what a file holds of one. */
interface Copy {
  timeframe?: unknown;
}

const place = ({ timeframe }: Copy): number => (TIMEFRAMES as readonly unknown[]).indexOf(timeframe);

/** Whether two records say the same, some fields left out of account. */
export const agree = <Row extends object>(one: Row, other: Row, ...besides: (keyof Row)[]): boolean =>
  (Object.keys({ ...one, ...other }) as (keyof Row)[]).every(
    (field) => besides.includes(field) || one[field] === other[field],
  );

/**
 * Records of an older file do not say their row. Of two that differ only in a later timeframe their trader most likely
 * ticked both in one row, as the form offers it, and did not enter the same condition twice.
 */
const isNextCopy = (earlier: Copy, later: Copy): boolean =>
  place(earlier) >= 0 && place(earlier) < place(later) && agree(earlier, later, 'timeframe');

/**
 * A row that looks at several timeframes is read, and stored in files, as one record for each of them. This puts the
 * copies together again: `logic` joins them to one condition, before it joins that to the next row.
 */
export function joinCopies<Row extends Copy>(records: readonly Row[]): Row[][] {
  const rows: Row[][] = [];
  for (const record of records) {
    const row = rows.at(-1);
    if (row && isNextCopy(row.at(-1)!, record)) row.push(record);
    else rows.push([record]);
  }
  return rows;
}
