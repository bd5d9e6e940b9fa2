import { anyNumber, extractPercent } from '../read/grid';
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

/** By closed trades alone. Without the report's balances, the results count from the deposit. */
export function fallOfBalance(trades: readonly Trade[], { deposit, _fall }: Partial<Summary>): number {
  if (_fall) return _fall.balance;
  return trades.length ? replay(trades.map(resultOf), 0, undefined, capital(trades, deposit)).fall : 0;
}

/**
 * Account histories state no fall of the equity, so that of the balance is calculated. Of the losses that were open, only
 * the last are known: they count where the account lost half with them.
 */
export function deepestFall(trades: readonly Trade[], summary: Partial<Summary>): Fall {
  const { rel_dd_eq: stated, _fall } = summary;
  if (stated) return { percent: extractPercent(stated), of: 'equity' };
  const [open, closed] = [_fall?.equity ?? 0, fallOfBalance(trades, summary)];
  return isHalfLost(open) && open > closed ? { percent: open, of: 'equity' } : { percent: closed, of: 'balance' };
}

/** The largest amount by which the equity fell, as the report states it; else by closed trades and what was still open. */
export const lossOfEquity = (trades: readonly Trade[], { max_dd_eq: stated, _stillOpen }: Partial<Summary>): number =>
  anyNumber(stated) || replay([...trades.map(resultOf), _stillOpen?.result ?? 0]).maxDD;
