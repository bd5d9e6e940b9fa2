import { avg, percentOf } from '../../base/format';
import { isLoss, isPairPrice, isWin } from '../trade';
import type { Trade } from '../types';

export interface MoveFigures {
  trades: number;
  withTakeProfit: number;
  averageWin: number;
  averageLoss: number;
  largestWin: number;
  largestLoss: number;
  /** In percent, whole. */
  winRate: number;
  /** Reward to risk with two decimals; `null` when there is nothing to compare. */
  actual: string | null;
  needed: string | null;
  viable: boolean;
}

const highest = (list: readonly number[]): number => (list.length ? list.reduce((a, b) => Math.max(a, b)) : 0);
const lowest = (list: readonly number[]): number => (list.length ? list.reduce((a, b) => Math.min(a, b)) : 0);

export function moveFigures(trades: readonly Trade[]): MoveFigures {
  const won = trades.filter(isWin).map(({ move }) => move);
  const lost = trades.filter(isLoss).map(({ move }) => move);
  const [averageWin, averageLoss] = [avg(won), avg(lost)];
  const actual = won.length && averageLoss ? Math.abs(averageWin / averageLoss).toFixed(2) : null;
  const needed = won.length ? (trades.length / won.length - 1).toFixed(2) : null;
  return {
    trades: trades.length,
    withTakeProfit: trades.filter(({ tp }) => tp > 0).length,
    averageWin,
    averageLoss,
    largestWin: highest(won),
    largestLoss: lowest(lost),
    winRate: Math.round(percentOf(won.length, trades.length)),
    actual,
    needed,
    // What is shown decides, and "10.00" is more than "9.50".
    viable: actual !== null && needed !== null && Number(actual) >= Number(needed),
  };
}

const MOVE_STEP = 500;

export interface MoveBucket {
  edge: number;
  label: string;
  n: number;
  wins: number;
}

/** Every step from the lowest to the highest move, also where no trade falls in. */
export function moveBuckets(trades: readonly Trade[]): MoveBucket[] {
  if (!trades.length) return [];
  const moves = trades.map(({ move }) => move);
  const first = Math.floor(lowest(moves) / MOVE_STEP);
  const last = Math.ceil(highest(moves) / MOVE_STEP);
  const buckets = Array.from({ length: last - first + 1 }, (_, at): MoveBucket => {
    const edge = (first + at) * MOVE_STEP;
    return { edge, label: edge < 0 ? String(edge) : `+${edge}`, n: 0, wins: 0 };
  });
  for (const trade of trades) {
    const bucket = buckets[Math.floor(trade.move / MOVE_STEP) - first]!;
    bucket.n++;
    if (isWin(trade)) bucket.wins++;
  }
  return buckets;
}

/** How near its stop an exit counts as stopped. Five dollars are little on gold, but five yen are 500 pips. */
function stopReach(price: number): number {
  if (isPairPrice(price)) return 0.0005;
  return price < 1000 ? 0.05 : 5;
}

export type Exit = 'target' | 'stop' | 'signal';

/** How a position was closed. The exit's own comment knows best; prices only tell how close it came. */
export function exitOf(trade: Trade): Exit {
  const { comment = '', exit_comments = '', dir, tp, sl, exit_price } = trade;
  if (exit_comments.includes('tp')) return 'target';
  if (exit_comments.includes('sl')) return 'stop';
  if (comment.includes('tp') || (dir === 'buy' && tp && exit_price >= tp * 0.999)) return 'target';
  const stopped = sl && Math.abs(exit_price - sl) < stopReach(trade.entry_price);
  return comment.includes('sl') || stopped ? 'stop' : 'signal';
}
