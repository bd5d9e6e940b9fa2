import { contractOf } from '../contracts';
import type { Strategy } from '../read_strategy';
import type { Side } from '../sides';
import { unitClass, unitSize } from '../units';
import { stopOf } from './trade_sizes';

/**
 * How far in price the stop of a side lies from its entry, where a usual spread takes more than half of that; else nothing.
 * Scalpers trade pairs with 2 pips. On gold many traders call ten points a pip, and enter a tenth of what they mean.
 */
export function stopInSpread(strategy: Strategy, side: Side): number | undefined {
  const { symbol } = strategy;
  const stop = stopOf(strategy, side);
  const contract = contractOf(symbol);
  if (!contract || !stop || stop >= 2 * contract.spread) return undefined;
  return Number((stop * unitSize(symbol, unitClass(symbol).decimals[0])).toFixed(6));
}
