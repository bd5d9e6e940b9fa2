import { avg, percentOf, sum } from '../../base/format';
import { extractPercent } from '../read/grid';
import { isLoss, isWin } from '../trade';
import type { Summary, Trade } from '../types';
import { overLoss } from './series_figures';

/** The report's own figures; where it gives none, what the trades tell. */
export interface Headline {
  net: number;
  /** Percent, as text: one decimal, "0" without trades. */
  winRate: string;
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

function winRate(stated: string | undefined, wins: number, total: number): string {
  const percent = /\(([\d.]+)%\)/.exec(String(stated ?? ''))?.[1];
  if (percent) return Number(percent).toFixed(1);
  return total ? percentOf(wins, total).toFixed(1) : '0';
}

export function headline(trades: readonly Trade[], summary: Partial<Summary>): Headline {
  const stated = (key: keyof Summary) => Number(summary[key]) || 0;
  const wins = trades.filter(isWin);
  const totalTrades = Math.trunc(stated('total_trades')) || trades.length;
  const losses = trades.filter(isLoss);
  const ratio = Math.abs(stated('gross_profit') / stated('gross_loss'));
  return {
    net: stated('net_profit') || sum(results(trades)),
    winRate: winRate(summary.profit_trades, wins.length, totalTrades),
    profitFactor: stated('profit_factor') || (losses.length ? ratio || 0 : overLoss(wins.length, 0)),
    totalTrades,
    avgWin: stated('avg_win') || avg(results(wins)),
    avgLoss: stated('avg_loss') || avg(results(losses)),
    sharpe: stated('sharpe'),
    drawdown: extractPercent(summary.max_dd_bal),
    equityDrawdown: extractPercent(summary.rel_dd_eq),
  };
}
