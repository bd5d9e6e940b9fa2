import type { Trade } from '../../report_analysis/types';

/** A trade that the toggles leave in, with what they make of its result. */
export type ReplayedTrade = Trade & { _adjPnl: number };

export interface ReplayStats {
  n: number;
  wins: number;
  losses: number;
  profit: number;
  /** Share of winners, from 0 to 1. */
  wr: number;
  pf: number;
  /** The deepest fall of the balance, in percent of its peak. */
  maxDD: number;
  /** Both are amounts above 0. */
  avgWin: number;
  avgLoss: number;
  /** The balance was used up on the way. */
  wiped: boolean;
}

/** What the page's toggles say, in the order in which views list them. */
export interface Toggles {
  hours: { on: boolean; val: number[] };
  /** "Sun" to "Sat" */
  dow: { on: boolean; val: string[] };
  /** The factor of the lots */
  lot: { on: boolean; val: number };
  /** Account money */
  daily: { on: boolean; val: number };
  /** Losses in a row, and how many trades to leave out after them */
  consec: { on: boolean; max: number; skip: number };
  /** Minutes */
  hold: { on: boolean; val: number };
  /** Pips, as Custom Build counts them */
  tp: { on: boolean; val: number };
  sl: { on: boolean; val: number };
  /** Account money */
  maxloss: { on: boolean; val: number };
  /** The side to keep */
  dir: { on: boolean; val: 'buy' | 'sell' };
  /** Account money */
  profit: { on: boolean; val: number };
}
