import type { ControlId } from '../strategy/all_controls';
import { INDICATOR_INPUTS } from './indicator_table';

/** The inputs that hold a value as it is typed in the forms. Those that only show a fixed value are left out. */
const AS_TYPED: Partial<Record<ControlId, string>> = {
  symbol: 'TradeSymbol',
  lotSize: 'LotSize',
  riskPerTradePct: 'RiskPerTradePct',
  buyTakeProfit: 'BuyTakeProfit',
  buyStopLoss: 'BuyStopLoss',
  sellTakeProfit: 'SellTakeProfit',
  sellStopLoss: 'SellStopLoss',
  enableBreakEven: 'UseBreakEven',
  breakEvenActivatePts: 'BreakEvenActivatePts',
  breakEvenBufferPts: 'BreakEvenBufferPts',
  enableTrailingStop: 'UseTrailingStop',
  trailingActivatePts: 'TrailingActivatePts',
  trailingDistancePts: 'TrailingDistancePts',
  enableBuyMaxHold: 'UseBuyMaxHold',
  buyMaxHoldMinutes: 'BuyMaxHoldMinutes',
  buyMaxLossUSD: 'BuyMaxHoldLossUSD',
  maxDrawdownPercent: 'MaxDrawdownPercent',
  maxDailyLossAmount: 'MaxDailyLossAmount',
  maxDailyLossPercent: 'MaxDailyLossPercent',
  maxBuyPositions: 'MaxBuyPositions',
  maxSellPositions: 'MaxSellPositions',
  gridEnableRetrigger: 'BuyGridRetrigger',
  sellGridEnableRetrigger: 'SellGridRetrigger',
  enableGridExposureCap: 'UseGridExposureCap',
  gridMaxFloatingLoss: 'GridMaxFloatingLoss',
  enableHedging: 'EnableHedging',
  // The form names a trigger loss after the hedge, the input after the losing side: a BUY hedge protects SELL trades.
  buyHedgeTriggerLoss: 'SellHedgeTriggerLoss',
  sellHedgeTriggerLoss: 'BuyHedgeTriggerLoss',
  sellHedgeLotSize: 'HedgeLotPercent',
  hedgeIncludeGrid: 'HedgeIncludeGrid',
  hedgeIncludeGridInCumulative: 'HedgeIncludeGridInCumulative',
  buyHedgeExitMinProfitFixed: 'BuyHedgeExitProfit',
  buyHedgeExitProfitPercentValue: 'BuyHedgeExitProfitPercent',
  buyHedgeExitMinProfit: 'BuyHedgeExitMinProfit',
  sellHedgeExitMinProfitFixed: 'SellHedgeExitProfit',
  sellHedgeExitProfitPercentValue: 'SellHedgeExitProfitPercent',
  sellHedgeExitMinProfit: 'SellHedgeExitMinProfit',
  enableProgressiveTrailing: 'EnableProgressiveTrailing',
  trailAt25: 'TrailingAt25Pct',
  trailAt50: 'TrailingAt50Pct',
  trailAt75: 'TrailingAt75Pct',
};

const OF_INDICATORS = INDICATOR_INPUTS.flatMap(({ control, input }) => (control ? [[control, input] as const] : []));

/** The input of a generated Expert Advisor that holds what a control says, where there is one. */
export const INPUT_OF: Partial<Record<ControlId, string>> = { ...AS_TYPED, ...Object.fromEntries(OF_INDICATORS) };
