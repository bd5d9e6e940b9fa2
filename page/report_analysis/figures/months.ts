import type { Trade } from '../types';

export interface Month {
  year: string;
  /** "01" to "12". */
  month: string;
  net: number;
  n: number;
  wins: number;
}

/** The months with trades, oldest first. */
export function months(trades: readonly Trade[]): Month[] {
  const found = new Map<string, Month>();
  for (const { month, date, pnl } of trades) {
    const key = month || date?.slice(0, 7);
    if (!key) continue;
    let sums = found.get(key);
    if (!sums) found.set(key, (sums = { year: key.slice(0, 4), month: key.slice(5, 7), net: 0, n: 0, wins: 0 }));
    sums.net += pnl;
    sums.n++;
    if (pnl > 0) sums.wins++;
  }
  return [...found.keys()].sort().map((key) => found.get(key)!);
}

/** The largest amount won or lost in a month, `least` at least. */
export const largestMonth = (list: readonly Month[], least: number) =>
  list.reduce((most, { net }) => Math.max(most, Math.abs(net)), least);
