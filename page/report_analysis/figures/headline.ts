import { avg, percentOf, sum } from '../../base/format';
import { extractPercent } from '../read/grid';
import { isLoss, isWin } from '../trade';
import type { Summary, Trade } from '../types';
import { overLoss } from './series_figures';

/** Of the whole test, the report's own figures; of single trades, what the trades tell. Each stands in for the other. */
export interface Headline {
  net: number;
  /** Percent, as text: one decimal, "0" without trades. */
  winRate: string;
  /** The report's, where it is another: the terminal counts exits, and leaves out what the entries cost. */
  statedWinRate?: string;
  /** Infinite when nothing was lost. */
  profitFactor: number;
  totalTrades: number;
  avgWin: number;
  /** Negative. */
  avgLoss: number;
  sharpe: number;
  /** Percent of the balance at the largest loss in money; 0 when unknown. */
  drawdown: number;
  /** Percent of the equity at its deepest fall; 0 when unknown. */
  equityDrawdown: number;
}

const results = (trades: readonly Trade[]) => trades.map(({ pnl }) => pnl);

function winRates(trades: readonly Trade[], summary: Partial<Summary>): Pick<Headline, 'winRate' | 'statedWinRate'> {
  const percent = /\(([\d.]+)%\)/.exec(String(summary.profit_trades ?? ''))?.[1];
  const stated = percent && Number(percent).toFixed(1);
  if (!trades.length) return { winRate: stated || '0' };
  const rate = percentOf(trades.filter(isWin).length, trades.length);
  const winRate = rate.toFixed(1);
  // The report's was rounded before, so that the same rate can end in another decimal.
  const isOther = stated && stated !== winRate && Math.abs(Number(percent) - rate) > 0.01;
  return { winRate, ...(isOther && { statedWinRate: stated }) };
}

export function headline(trades: readonly Trade[], summary: Partial<Summary>): Headline {
  const stated = (key: keyof Summary) => Number(summary[key]) || 0;
  const [wins, losses] = [trades.filter(isWin), trades.filter(isLoss)];
  const ratio = Math.abs(stated('gross_profit') / stated('gross_loss'));
  return {
    net: stated('net_profit') || sum(results(trades)),
    ...winRates(trades, summary),
    profitFactor: stated('profit_factor') || (losses.length ? ratio || 0 : overLoss(wins.length, 0)),
    totalTrades: Math.trunc(stated('total_trades')) || trades.length,
    avgWin: trades.length ? avg(results(wins)) : stated('avg_win'),
    avgLoss: trades.length ? avg(results(losses)) : stated('avg_loss'),
    sharpe: stated('sharpe'),
    drawdown: extractPercent(summary.max_dd_bal),
    equityDrawdown: extractPercent(summary.rel_dd_eq),
  };
}
