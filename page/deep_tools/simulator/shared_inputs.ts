/** Inputs that Expert Advisors of many authors have, by their names. */
const LOTS = ['LotSize', 'FixedLotSize', 'Lots', 'BaseLotSize', 'lot_size', 'lot', 'BaseLot', 'OrderLot', 'FixedLots'];

/** Whether an input says how much an Expert Advisor trades, be it on a level of our grid. A multiplier means all. */
export const isLotInput = (name: string): boolean =>
  LOTS.includes(name) || /^(?:RiskPerTradePct|(?:Buy|Sell)GridTier\d+LotSize)$/.test(name);

/** The smallest value that one of them keeps. */
export const LEAST_LOTS = 0.01;

/** Limits of a day's loss, in account money. */
export const DAILY_LIMITS = ['MaxDailyLossUSD', 'MaxDailyLoss', 'MaxDailyLossAmount'] as const;
