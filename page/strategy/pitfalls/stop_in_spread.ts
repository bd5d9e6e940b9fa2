import { contractOf } from '../contracts';
import type { Strategy } from '../read_strategy';
import type { Side } from '../sides';
import { isFineIndex } from '../units';
import { stopOf } from './trade_sizes';

/** Ten points of an index that counts hundredths. Whoever means whole points enters less. */
const LEAST_ON_INDEX = 1000;

/**
 * A side's stop, if it is too near for most trades. Scalpers do trade pairs with 2 pips, but on gold many traders call
 * ten points a pip, and enter a tenth of what they mean. On USTEC, 150 is 1.50, and a gold trader's 800 are 8 points.
 */
export function stopInSpread(strategy: Strategy, side: Side): number | undefined {
  const { symbol } = strategy;
  const stop = stopOf(strategy, side);
  const least = isFineIndex(symbol) ? LEAST_ON_INDEX : 2 * (contractOf(symbol)?.spread ?? 0);
  return stop > 0 && stop < least ? stop : undefined;
}
