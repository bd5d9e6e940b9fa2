import { type Category, MEANINGS } from '../../vocabulary/meanings';
import { mostFrequent } from '../counts';
import { type Kind, kindText, type Tally } from './tally';

export interface KindRow {
  label: string;
  count: number;
  isTrouble: boolean;
  /** The most frequent details, when there are too many for rows of their own. */
  details: [detail: string, count: number][];
}

const MAX_DETAILS = 8;
const MOST_FREQUENT = 5;

const TROUBLE = new Set(MEANINGS.filter(({ bad }) => bad).map(({ label }) => label));

const newRow = (label: string, count: number, name = label): KindRow => ({
  label: name,
  count,
  isTrouble: TROUBLE.has(label),
  details: [],
});

function rowsOf(label: string, { count, details }: Kind): KindRow[] {
  const frequent = mostFrequent(details);
  if (frequent.length > MAX_DETAILS) return [{ ...newRow(label, count), details: frequent.slice(0, MOST_FREQUENT) }];
  const rest = frequent.reduce((left, [, some]) => left - some, count);
  const rows = frequent.map(([detail, some]) => newRow(label, some, kindText(label, detail)));
  return rest ? [...rows, newRow(label, rest)] : rows;
}

/** The rows of a category, the most frequent first. An engine's counter that stayed at 0 has a row, too. */
export function kindRows({ kinds, counters }: Tally, category: Category): KindRow[] {
  const counted = [...counters]
    .filter(([, { cat }]) => cat === category)
    .map(([name, { count }]) => newRow(name, count));
  const happened = [...kinds].filter(([, { cat }]) => cat === category).flatMap(([label, kind]) => rowsOf(label, kind));
  return [...counted, ...happened].sort((a, b) => b.count - a.count);
}
