import { extractPercent } from '../read/grid';
import type { Summary, Trade } from '../types';
import { capital } from './advanced';
import { replay, resultOf } from './series';

/** How far an account fell below its highest point, in percent of that point. */
export interface Fall {
  percent: number;
  /** The equity, where the report tells its fall: the balance does not show losses while trades are open. */
  of: 'equity' | 'balance';
}

/** A strategy that can lose half of an account on the way is not robust, whatever it earns in the end. */
export const isHalfLost = (percent: number): boolean => percent >= 50;

/**
 * An account's owner can pay money in and out between trades. That is no gain and no loss, so each result counts as a
 * share of the balance that it was made from, where the trades tell it.
 */
function fallOfBalance(trades: readonly Trade[], deposit?: number): number {
  if (!trades.length) return 0;
  const results = trades.map(resultOf);
  const before = results.map((result, at) => trades[at]!.balance - result);
  const isKnown = trades.some(({ balance }) => balance) && before.every((balance) => balance > 0);
  if (!isKnown) return replay(results, 0, undefined, capital(trades, deposit)).fall;
  return replay(
    results.map((result, at) => result / before[at]!),
    1,
  ).fall;
}

/** What an account still held in loss when its history was saved, in percent of its balance. */
function openLoss(trades: readonly Trade[], { deposit, _stillOpen }: Partial<Summary>): number {
  const balance = trades.at(-1)?.balance || Number(deposit);
  return balance > 0 ? (-100 * (_stillOpen?.result ?? 0)) / balance : 0;
}

/**
 * Account histories state no fall of the equity, so that of the balance is calculated from their trades. Of the losses
 * that were open, only the last are known: they count where they took half of the account.
 */
export function deepestFall(trades: readonly Trade[], summary: Partial<Summary>): Fall {
  const { rel_dd_eq: stated, deposit } = summary;
  if (stated) return { percent: extractPercent(stated), of: 'equity' };
  const [open, closed] = [openLoss(trades, summary), fallOfBalance(trades, deposit)];
  return isHalfLost(open) && open > closed ? { percent: open, of: 'equity' } : { percent: closed, of: 'balance' };
}
