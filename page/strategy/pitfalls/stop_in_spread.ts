import { contractOf } from '../contracts';
import type { Strategy } from '../read_strategy';
import type { Side } from '../sides';
import { stopOf } from './trade_sizes';

/**
 * A side's stop, if a usual spread takes more than half of it. Scalpers do trade pairs with 2 pips, but on gold many
 * traders call ten points a pip, and enter a tenth of what they mean.
 */
export function stopInSpread(strategy: Strategy, side: Side): number | undefined {
  const { spread = 0 } = contractOf(strategy.symbol) ?? {};
  const stop = stopOf(strategy, side);
  return stop > 0 && stop < 2 * spread ? stop : undefined;
}
