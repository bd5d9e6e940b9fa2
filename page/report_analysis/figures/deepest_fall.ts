import { extractPercent } from '../read/grid';
import type { Summary, Trade } from '../types';
import { capital } from './advanced';

/** How far an account fell below its highest point, in percent of that point. */
export interface Fall {
  percent: number;
  /** Of the equity, if the report states it. The balance knows nothing of losses while they are open. */
  of: 'equity' | 'balance';
}

function fallOfBalance(trades: readonly Trade[], deposit?: number): number {
  if (!trades.length) return 0;
  const start = capital(trades, deposit);
  let [balance, peak, deepest] = [start, start, 0];
  for (const { pnl } of trades) {
    balance += pnl;
    peak = Math.max(peak, balance);
    deepest = Math.max(deepest, (peak - balance) / peak);
  }
  return 100 * Math.min(deepest, 1);
}

/** Account histories, and reports in other languages, tell the trades alone. */
export const deepestFall = (trades: readonly Trade[], { rel_dd_eq: stated, deposit }: Partial<Summary>): Fall =>
  stated
    ? { percent: extractPercent(stated), of: 'equity' }
    : { percent: fallOfBalance(trades, deposit), of: 'balance' };
