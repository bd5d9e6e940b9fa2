/** The inputs that say how much an Expert Advisor trades, the usual one first. A multiplier means all of them. */
export const LOT_INPUTS: readonly string[] = [
  ...['LotSize', 'FixedLotSize', 'Lots', 'BaseLotSize', 'lot_size', 'lot', 'BaseLot', 'OrderLot', 'FixedLots'],
  'RiskPerTradePct',
  ...['Buy', 'Sell'].flatMap((side) => [1, 2, 3].map((tier) => `${side}GridTier${tier}LotSize`)),
];

/** The smallest value that one of them keeps. */
export const LEAST_LOTS = 0.01;
