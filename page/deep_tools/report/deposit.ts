/** Amounts of money that fit the tested account, whether it counts in dollars, yen or cents. */
import type { Summary } from '../../report_analysis/types';

type Account = Partial<Pick<Summary, 'deposit'>>;

/** The balance at the start; 10,000 where the report tells none. */
export const depositOf = ({ deposit }: Account): number => Number(deposit) || 10_000;

/** A share of the deposit as a round amount, with two digits. */
export const shareOfDeposit = (summary: Account, share: number): number =>
  Number((share * depositOf(summary)).toPrecision(2));
