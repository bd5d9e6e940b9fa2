import { TIMEFRAMES } from './controls';
import type { ConditionRow } from './records';

const place = ({ timeframe }: ConditionRow): number => (TIMEFRAMES as readonly string[]).indexOf(timeframe);

const isNextCopy = (earlier: ConditionRow, later: ConditionRow): boolean =>
  place(earlier) < place(later) &&
  [...new Set([...Object.keys(earlier), ...Object.keys(later)] as (keyof ConditionRow)[])].every(
    (field) => field === 'timeframe' || earlier[field] === later[field],
  );

/**
 * A row that looks at several timeframes is read, and stored in files, as one record for each of them. This puts the
 * copies together again: `logic` joins them to one condition, before it joins that to the next row.
 */
export function joinCopies<Row extends ConditionRow>(records: readonly Row[]): Row[][] {
  const rows: Row[][] = [];
  for (const record of records) {
    const row = rows.at(-1);
    if (row && isNextCopy(row.at(-1)!, record)) row.push(record);
    else rows.push([record]);
  }
  return rows;
}
