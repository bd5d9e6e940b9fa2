import { isBuy } from '../trade';
import type { Trade } from '../types';

/**
 * Lots that grow from one open trade to the next. A grid multiplies the last ones; where the sides take turns, each new
 * trade covers those before.
 */
export type Growth = 'grid' | 'cover';

type Entry = Pick<Trade, 'entry_time' | 'exit_time' | 'vol' | 'dir'>;

type Lots = Pick<Trade, 'vol'>;

/** A rounded lot that the balance moved by a step is no larger one. */
export const hasMoreLots = (trade: Lots, other: Lots): boolean => trade.vol > 1.05 * other.vol;

const FEWEST = 3;
/** Lots that follow the distance of a stop get smaller as often as larger. */
const MOST_OTHERS = 1 / 4;

interface Count {
  grown: number;
  /** A grid repeats lots where it rounds them. Two grids, one for each side, do so whenever the side changes. */
  others: number;
  /** The longest row of trades, each with more lots than the one before. */
  longest: number;
}
const grows = ({ grown, others, longest }: Count): boolean =>
  grown >= FEWEST && others <= grown * MOST_OTHERS && longest >= 2;

/**
 * Only trades are compared between which none was closed: the balance was the same then, so that lots which follow it
 * were, too.
 */
export function growingLots(trades: readonly Entry[]): Growth | undefined {
  const counts: Record<Growth, Count> = {
    grid: { grown: 0, others: 0, longest: 0 },
    cover: { grown: 0, others: 0, longest: 0 },
  };
  const rows = new Map<Entry, Partial<Record<Growth, number>>>();
  let open: Entry[] = [];
  let lastExit = '';
  for (const trade of trades.toSorted((a, b) => (a.entry_time < b.entry_time ? -1 : 1))) {
    for (const { exit_time: exit } of open) if (exit <= trade.entry_time && exit > lastExit) lastExit = exit;
    open = open.filter(({ exit_time }) => exit_time > trade.entry_time);
    const since = open.filter(({ entry_time }) => entry_time < trade.entry_time && entry_time >= lastExit);
    const latest = since.at(-1);
    const before = {
      grid: since.findLast((other) => isBuy(other) === isBuy(trade)),
      cover: latest && isBuy(latest) !== isBuy(trade) ? latest : undefined,
    };
    const row: Partial<Record<Growth, number>> = {};
    for (const kind of ['grid', 'cover'] as const) {
      const other = before[kind];
      if (!other) continue;
      const count = counts[kind];
      const steps = rows.get(other)?.[kind] ?? 0;
      const [isMore, isLess] = [hasMoreLots(trade, other), hasMoreLots(other, trade)];
      if (isMore) count.grown++;
      if (isLess || (kind === 'cover' && !isMore)) count.others++;
      row[kind] = isLess ? 0 : steps + Number(isMore);
      count.longest = Math.max(count.longest, row[kind]);
    }
    rows.set(trade, row);
    open.push(trade);
  }
  return grows(counts.cover) ? 'cover' : grows(counts.grid) ? 'grid' : undefined;
}
