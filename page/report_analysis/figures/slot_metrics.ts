import { exactMoney, money, percentOf, twoDecimals } from '../../base/format';
import type { Slot } from '../types';
import { overLoss, seriesFigures } from './series_figures';

export interface SlotMetrics {
  n: number;
  net: number;
  /** Percent. */
  wr: number;
  /** May be infinite. */
  pf: number;
  sharpe: number;
  sortino: number;
  /** Percent of the highest cumulative result so far. */
  maxDDPct: number;
  avgWin: number;
  /** Positive. */
  avgLoss: number;
  expectancy: number;
  equity: number[];
  drawdowns: number[];
}

/** From the trades alone, so that backtests compare whatever their reports say. */
export function slotMetrics({ trades }: Pick<Slot, 'trades'>): SlotMetrics | null {
  if (!trades.length) return null;
  const figures = seriesFigures(trades.map(({ pnl }) => pnl));
  const { n, wins, grossProfit, grossLoss, mean, deviation } = figures;
  return {
    ...figures,
    wr: percentOf(wins, n),
    pf: overLoss(grossProfit, grossLoss),
    expectancy: mean,
    sharpe: deviation ? mean / deviation : 0,
  };
}

/** The rows of the comparison; those with a better side mark the best slot and have a card of their own. */
export const COMPARED: {
  row: string;
  key: keyof Omit<SlotMetrics, 'equity' | 'drawdowns'>;
  text: (value: number) => string;
  better?: 'high' | 'low';
  card?: string;
  tone?: 'green' | 'red';
}[] = [
  { row: 'Trades', key: 'n', text: String },
  { row: 'Net Profit', key: 'net', text: money, better: 'high', card: 'Highest Net Profit' },
  { row: 'Win Rate', key: 'wr', text: (value) => `${value.toFixed(1)}%`, better: 'high', card: 'Highest Win Rate' },
  { row: 'Profit Factor', key: 'pf', text: twoDecimals, better: 'high', card: 'Best Profit Factor' },
  { row: 'Sharpe', key: 'sharpe', text: twoDecimals, better: 'high', card: 'Best Sharpe' },
  { row: 'Sortino', key: 'sortino', text: twoDecimals, better: 'high', card: 'Best Sortino' },
  { row: 'Max DD %', key: 'maxDDPct', text: (value) => `${value.toFixed(1)}%`, better: 'low', card: 'Lowest Drawdown' },
  { row: 'Avg Win', key: 'avgWin', text: money, tone: 'green' },
  { row: 'Avg Loss', key: 'avgLoss', text: money, tone: 'red' },
  {
    row: 'Expectancy',
    key: 'expectancy',
    text: exactMoney,
    better: 'high',
    card: 'Best Expectancy',
  },
];

/** The position of the best value; the first of equal ones. */
export const bestOf = (values: readonly number[], better: 'high' | 'low'): number =>
  values.reduce((best, value, at) => {
    const ahead = better === 'high' ? value > values[best]! : value < values[best]!;
    return ahead ? at : best;
  }, 0);
