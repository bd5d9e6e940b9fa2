import { avg } from '../../base/format';
import type { MethodKey, Simulations } from './monte_carlo';
import { percentile, type ReplayStats, rank } from './series';

export interface Range {
  sorted: Float64Array;
  low: number;
  median: number;
  mean: number;
  high: number;
}

/** What the simulations say about the backtest. */
export interface Outcome {
  nets: Range;
  maxDDs: Range;
  pfs: Range;
  wrs: Range;
  /** Share of the simulations that made money. */
  profitable: number;
  /** Shares of the simulations that drew down less than the backtest, and more. Equal ones are neither. */
  shallower: number;
  deeper: number;
  /** The losses came closer together than chance produces. */
  clustered: boolean;
  /** The drawdown to plan for, and whether it is the backtest's own. */
  plan: number;
  planIsBacktest: boolean;
  /** The same in percent of the balance, also where the drawdown is money. */
  fall: number;
}

function range(values: readonly number[]): Range {
  const sorted = Float64Array.from(values).sort();
  const [low, median, high] = [0.05, 0.5, 0.95].map((share) => percentile(sorted, share)) as [number, number, number];
  return { sorted, low, median, mean: avg(values), high };
}

export function outcome(results: Simulations, backtest: ReplayStats, method: MethodKey): Outcome {
  const maxDDs = range(results.maxDDs);
  const drawdown = backtest.maxDD;
  // Another order of the same trades adds them up to another last digit.
  const hair = Math.max(drawdown, 1) * 1e-9;
  const planIsBacktest = drawdown > maxDDs.high + hair;
  return {
    nets: range(results.nets),
    maxDDs,
    pfs: range(results.pfs),
    wrs: range(results.wrs),
    profitable: results.nets.filter((net) => net > 0).length / results.nets.length,
    shallower: rank(maxDDs.sorted, drawdown - hair),
    deeper: 1 - rank(maxDDs.sorted, drawdown + hair),
    clustered: planIsBacktest && method !== 'skip',
    plan: planIsBacktest ? drawdown : maxDDs.high,
    planIsBacktest,
    fall: Math.max(backtest.fall, range(results.falls).high),
  };
}
