/** The Orders and Deals tables of a report, in whatever language its headings are. */
import { timeText } from '../../base/format';
import { cents, type Deal, type Stops } from './deals';
import { type Cell, filled, type Grid, leadingNumber, type Row, textOf } from './grid';

/** Days since 1900, from 1970 to 2173. */
const isSerial = (cell: Cell): cell is number => typeof cell === 'number' && cell > 25569 && cell < 100_000;

/** Some spreadsheet programs take the terminal's times for dates of their own, which are numbers. */
function timeOf(cell: Cell): string {
  if (!isSerial(cell)) return textOf(cell);
  return timeText(Math.round((cell - 25569) * 86_400) * 1000);
}

const isTime = (cell: Cell): boolean => /^\d{4}\.\d\d\.\d\d/.test(timeOf(cell));
const isDealsHeading = (row: Row): boolean => row[0] === 'Time' && row[4] === 'Direction';
const numberOf = (cell: Cell): number => leadingNumber(cell) || 0;

/** Stop-loss and take-profit of each order, by ticket. Only workbooks hold them as numbers. */
export function readStops(grid: Grid): Map<string, Stops> {
  const stops = new Map<string, Stops>();
  const heading = grid.findIndex((row, at) => row[0] === 'Open Time' || grid[at - 1]?.[0] === 'Orders');
  if (heading < 0) return stops;
  const price = (cell: Cell) => (typeof cell === 'number' && cell > 0 ? cell : 0);
  for (let at = heading + 1; at < grid.length; at++) {
    const row = grid[at]!;
    if (row[0] === 'Deals' || isDealsHeading(row)) break;
    if (!filled(row[1]) || !/^\d{4}\./.test(timeOf(row[0])) || (row[3] !== 'buy' && row[3] !== 'sell')) continue;
    const [sl, tp] = [price(row[7]), price(row[8])];
    if (sl || tp) stops.set(textOf(row[1]), { sl, tp });
  }
  return stops;
}

/** Where each column stands in the reports of the tester; account histories have more columns, which their headings name. */
const COLUMNS = { commission: 8, swap: 9, profit: 10, balance: 11, comment: 12 };
type Columns = typeof COLUMNS & { fee?: number };

function columnsUnder(heading: Row): Columns {
  const named = Object.entries(COLUMNS).map(([name, usual]) => {
    const at = heading.findIndex((cell) => textOf(cell).toLowerCase() === name);
    return [name, at < 0 ? usual : at];
  });
  const fee = heading.indexOf('Fee');
  return { ...(Object.fromEntries(named) as typeof COLUMNS), fee: fee < 0 ? undefined : fee };
}

/** Where the headings cannot be read, a further column would shift the others, and profit would come from a wrong one. */
const TESTER_COLUMNS = 13;

interface DealsTable {
  rows: Grid;
  columns: Columns;
  english: boolean;
}

/** Under headings in another language: the words "buy", "sell", "in", "out" and the order of the columns stay the same. */
function findByContent(grid: Grid): DealsTable | undefined {
  const isDeal = (row: Row) =>
    isTime(row[0]) && /^(buy|sell)$/.test(textOf(row[3])) && /^(in|out)$/.test(textOf(row[4]));
  const first = grid.findIndex(isDeal);
  const heading = grid.slice(0, Math.max(first, 0)).findLastIndex((row) => !isTime(row[0]));
  if (heading < 0 || grid[heading]!.filter(filled).length !== TESTER_COLUMNS) return undefined;
  return { rows: grid.slice(heading + 1), columns: COLUMNS, english: false };
}

const under = (grid: Grid, heading: number, english: boolean): DealsTable => ({
  rows: grid.slice(heading + 1),
  columns: columnsUnder(grid[heading]!),
  english,
});

export function findDeals(grid: Grid): DealsTable | undefined {
  const heading = grid.findIndex(isDealsHeading);
  if (heading >= 0) return under(grid, heading, true);
  // Some languages keep the title and translate the columns.
  const titled = grid.findIndex((_, at) => grid[at - 1]?.[0] === 'Deals');
  if (titled >= 0 && grid[titled]!.filter(filled).length <= TESTER_COLUMNS) return under(grid, titled, false);
  return findByContent(grid);
}

export interface Deals {
  deals: Deal[];
  /** Commissions and fees of all rows. */
  commission: number;
  /** The first deposit, when the table shows it. */
  deposit: number;
}

/** A position closed by an opposite one ends like any other. */
const DIRECTIONS = new Map<Cell, Deal['dir']>([
  ['in', 'in'],
  ['out', 'out'],
  ['out by', 'out'],
  ['in/out', 'in/out'],
]);

/** Volume in lots of a row that gives none. */
const UNKNOWN_VOLUME = 0.8;

export function readDeals({ rows, columns }: DealsTable): Deals {
  const result: Deals = { deals: [], commission: 0, deposit: 0 };
  for (const row of rows) {
    // The totals below the table have no time.
    if (!filled(row[0])) continue;
    if (row[3] === 'balance') result.deposit ||= numberOf(row[columns.profit]);
    const dir = DIRECTIONS.get(row[4]);
    const type = row[3];
    const sym = textOf(row[2]);
    if (!sym || !dir || (type !== 'buy' && type !== 'sell')) continue;
    result.commission += numberOf(row[columns.commission]) + (columns.fee ? numberOf(row[columns.fee]) : 0);
    result.deals.push({
      time: timeOf(row[0]),
      type,
      dir,
      sym,
      vol: numberOf(textOf(row[5]).split('/')[0]) || UNKNOWN_VOLUME,
      price: numberOf(row[6]),
      order: textOf(row[7]),
      swap: numberOf(row[columns.swap]),
      profit: numberOf(row[columns.profit]),
      balance: numberOf(row[columns.balance]),
      comment: textOf(row[columns.comment]),
    });
  }
  // A spreadsheet may have been sorted newest first: then exits would come before their entries.
  if (result.deals.length && result.deals[0]!.time > result.deals.at(-1)!.time) result.deals.reverse();
  result.commission = cents(result.commission);
  return result;
}
