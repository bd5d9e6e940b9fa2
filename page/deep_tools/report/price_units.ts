/** The price distances in which the loaded report's Expert Advisor counts. */

import { priceDigits } from '../../report_analysis/trade';
import type { Analysis } from '../../report_analysis/types';
import { unitSize } from '../../strategy/units';

type Report = Pick<Analysis, 'trades' | 'summary'>;

/** This many trades are enough to show all decimals of the symbol's prices. */
const SAMPLE = 400;

const digitsOf = ({ trades, summary }: Report): number => priceDigits(trades.slice(0, SAMPLE), summary.symbol ?? '');

/** The smallest step of the symbol's price. */
export const pointOf = (report: Report): number => 10 ** -digitsOf(report);

/** What Custom Build calls a pip on this symbol. */
export const pipOf = (report: Report): number => unitSize(report.summary.symbol ?? '', digitsOf(report));

/** What to know of a distance in pips where an Expert Advisor may count points; nothing where both are the same. */
export function pipsRemark(report: Report): string | undefined {
  const points = Math.round(pipOf(report) / pointOf(report));
  return points > 1 ? `It counts pips: an EA that counts points needs ${points} times this value.` : undefined;
}
