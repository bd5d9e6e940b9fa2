import { balanceShares, closingOrder, compounds, percentile, rank, replay, startBalance } from '../figures/series';
import type { Trade } from '../types';
import { startMonteCarlo } from './monte_carlo';
import { startRegimes } from './regime';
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

declare global {
  var _chronoTrades: typeof SERIES._chronoTrades;
  var _mcStartBalance: typeof SERIES._mcStartBalance;
  var _mcReturns: typeof SERIES._mcReturns;
  var _mcCompounds: typeof SERIES._mcCompounds;
  var _mcStats: typeof SERIES._mcStats;
  var _percentile: typeof SERIES._percentile;
  var _mcRank: typeof SERIES._mcRank;
}

export function startRobustness(): void {
  Object.assign(window, SERIES);
  startMonteCarlo();
  startWalkForward();
  startRegimes();
}
