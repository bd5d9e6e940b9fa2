import type { Summary } from '../types';
import type { Deals } from './tables';

/** The deepest fall below the highest point, in percent. Nothing is left to fall once all was lost. */
function deepest(shares: readonly number[]): number {
  let [worth, highest, fall] = [1, 1, 0];
  for (const share of shares) {
    worth *= 1 + share;
    if (worth <= 0) return 100;
    highest = Math.max(highest, worth);
    fall = Math.max(fall, 100 * (1 - worth / highest));
  }
  return fall;
}

/**
 * How far trading made an account fall. Its owner can pay money in and out meanwhile, also while a position is closed in
 * parts. That is no gain and no loss, so each result counts as a share of the balance that it was made from.
 */
export function accountFall({ shares, balance }: Deals, stillOpen: Summary['_stillOpen']): Summary['_fall'] {
  const closed = deepest(shares);
  if (!shares.length || Number.isNaN(closed)) return undefined;
  const open = stillOpen && balance > 0 ? stillOpen.result / balance : 0;
  return { balance: closed, equity: deepest([...shares, open]) };
}
