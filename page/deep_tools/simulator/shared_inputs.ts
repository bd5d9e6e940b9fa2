import { lotDecimals } from '../report/lots';

/** Names that many authors give to the input for the lots. */
const LOTS = ['LotSize', 'FixedLotSize', 'Lots', 'BaseLotSize', 'lot_size', 'lot', 'BaseLot', 'OrderLot', 'FixedLots'];

/** Whether an input says how much an Expert Advisor trades, also on a level of our grid. A multiplier scales all. */
export const isLotInput = (name: string): boolean =>
  LOTS.includes(name) || /^(?:RiskPerTradePct|(?:Buy|Sell)GridTier\d+LotSize)$/.test(name);

/** What a multiplier makes of lots, in steps as fine as theirs. `least` is one step, where it would give less. */
export function scaledLots(own: number, multiplier: number) {
  const decimals = lotDecimals(own);
  const least = Number(`1e-${decimals}`);
  const scaled = Number((own * multiplier).toFixed(decimals));
  return { value: Math.max(scaled, least), decimals, least: scaled < least ? least : undefined };
}

/** Limits of a day's loss, in account money. */
export const DAILY_LIMITS = ['MaxDailyLossUSD', 'MaxDailyLoss', 'MaxDailyLossAmount'] as const;
