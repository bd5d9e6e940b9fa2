import type { ConditionRow } from '../records';
import { placeOf } from '../timeframes';
import { isEvent } from './event_conditions';

/** Where an oscillator counts as low, and where as high. */
const LIMITS: Record<string, readonly [low: number, high: number]> = {
  RSI: [30, 70],
  Stochastic: [20, 80],
  CCI: [-100, 100],
  WilliamsR: [-80, -20],
  DeMarker: [0.3, 0.7],
};

/** -1 for a bound where its oscillator counts as low, 1 where it counts as high. NaN for all other conditions. */
function heightOf({ indicator, compareType, compareValue, advType }: ConditionRow): number {
  const limits = LIMITS[indicator];
  if (!limits || advType || compareType !== 'value') return Number.NaN;
  const [low, high] = limits;
  return (2 * Number(compareValue) - low - high) / (high - low);
}

/** A timeframe's place by its length. D1 is two steps above H4, since it is six times as long. */
const stepOf = (timeframe: string): number => placeOf(timeframe) + (timeframe === 'D1' ? 1 : 0);

/**
 * Whether two conditions hardly ever hold together, though they could: RSI < 30 and Stochastic > 80, or a bullish and a
 * bearish pattern of one candle. On one timeframe or the next, an oscillator is seldom low while another one is above its
 * middle; the further apart their timeframes, the less they agree. Measured on gold and USDJPY.
 */
export function areSeldomTogether(one: ConditionRow, other: ConditionRow): boolean {
  if (isEvent(one) && isEvent(other)) return one.timeframe === other.timeframe;
  const steps = Math.abs(stepOf(one.timeframe) - stepOf(other.timeframe));
  const [low, high] = one.operator.startsWith('<') ? [one, other] : [other, one];
  const isOpposite = low.operator.startsWith('<') && high.operator.startsWith('>');
  return isOpposite && heightOf(high) - heightOf(low) >= Math.max(1, (1 + steps) / 2);
}
