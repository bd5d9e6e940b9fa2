import { isLabRun } from './lab_run';
import type { Settings } from './types';

/** Inputs of Custom Build, of this version and of earlier ones. Two tell: any author may use one of these names. */
const MARKS = [
  ...['RiskPerTradePct', 'MinHoldBeforeExit', 'TradeSymbol', 'EnableCandleMonitoring'],
  ...['EnableHedging', 'BuyHedgeTriggerLoss', 'HedgeLossAmount', 'EnableGridTrading', 'BuyGridTier1Count'],
  ...['EnableAIEngine', 'AI_ConfidenceThreshold'],
];

/** Whether a backtest is that of a strategy from the forms, as far as its settings tell. */
export const hasCustomBuildInputs = (settings: Settings): boolean =>
  isLabRun(settings) || MARKS.filter((name) => Object.hasOwn(settings, name)).length >= 2;
