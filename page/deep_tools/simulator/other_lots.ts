/** The whole test with other lots. The replay only adds up closed trades, and misses what a grid risks on the way. */
import { deepestFall } from '../../report_analysis/figures/deepest_fall';
import { balanceShares, closingOrder, compounds, resultOf, startBalance } from '../../report_analysis/figures/series';
import { drawdownTone } from '../../report_analysis/report_cards';
import type { Analysis } from '../../report_analysis/types';

export interface OtherLots {
  /** What a test earns that sized its trades from the balance. */
  compounded?: number;
  /** By how many percent the equity fell in the test as it was. */
  equityFall: number;
  /** With these lots, it would have come to 0. */
  isEmptied: boolean;
  /** Closed trades tell much less of what these lots risk. */
  isMuchDeeper: boolean;
}

/** Each test loses a little more on the way than its closed trades tell. */
const MUCH_MORE = 1.5;

export function withOtherLots({ trades, summary }: Pick<Analysis, 'trades' | 'summary'>, lots: number): OtherLots {
  const { deposit, abs_dd_eq: belowDeposit = 0 } = summary;
  const { list } = closingOrder(trades);
  const start = startBalance(list, deposit);
  const results = list.map(resultOf);
  const shares = compounds(list, start) ? balanceShares(results, start) : null;
  let [balance, lowest, compounded] = [start, start, start];
  shares?.forEach((share, at) => {
    balance += results[at]!;
    lowest = Math.min(lowest, balance);
    compounded = Math.max(0, compounded * (1 + share * lots));
  });
  const { percent: equityFall } = deepestFall(trades, summary);
  const closedFall = deepestFall(trades, { deposit }).percent;
  return {
    ...(shares && { compounded: compounded - start }),
    equityFall,
    // Lots that follow the balance shrink with it: then only the open loss below the lowest balance is scaled.
    // Where the closed trades took more than all, as a gap can, the replay alone tells what fewer lots would have left.
    isEmptied:
      (shares !== null && compounded <= 0) || (lowest > 0 && lots * (lowest - (start - belowDeposit)) > lowest),
    isMuchDeeper: equityFall > MUCH_MORE * closedFall && drawdownTone(lots * equityFall) === 'red',
  };
}
