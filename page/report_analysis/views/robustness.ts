import { publish } from '../../base/publish';
import { balanceShares, closingOrder, compounds, percentile, rank, replay, startBalance } from '../figures/series';
import type { Trade } from '../types';
import { startMonteCarlo } from './monte_carlo';
import { startRegimes } from './regime';
import { followTests } from './run_test';
import { startWalkForward } from './walk_forward';

/** What other features ask about the trades on display. */
const SERIES = {
  _chronoTrades: () => closingOrder(window.SA.trades ?? []),
  _mcStartBalance: (list: readonly Trade[]) => startBalance(list, window.SA.summary.deposit),
  _mcReturns: balanceShares,
  _mcCompounds: compounds,
  _mcStats: replay,
  _percentile: percentile,
  _mcRank: rank,
};

type Series = typeof SERIES;

declare global {
  interface PageNames extends Series {}
}

export function startRobustness(): void {
  publish(SERIES);
  startMonteCarlo();
  startWalkForward();
  startRegimes();
  followTests();
}
