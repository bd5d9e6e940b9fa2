/** A distance in pips, as an Expert Advisor's own input counts it. */
import { isULVRGeneratedCode } from '../../mql_tools/source/findings/own_source';
import { isConfirmed } from '../../mql_tools/state';
import { distanceStep } from '../../report_analysis/figures/distance_step';
import { isLabRun } from '../../report_analysis/lab_run';
import { SA } from '../../report_analysis/state';
import type { Analysis, Settings } from '../../report_analysis/types';
import { pipOf } from './price_units';

type Report = Pick<Analysis, 'trades' | 'summary' | 'settings'>;

/** Inputs of Custom Build, of this version and of earlier ones. Two tell: any author may use one of these names. */
const MARKS = [
  ...['RiskPerTradePct', 'MinHoldBeforeExit', 'TradeSymbol', 'EnableCandleMonitoring'],
  ...['EnableHedging', 'BuyHedgeTriggerLoss', 'HedgeLossAmount', 'EnableGridTrading', 'BuyGridTier1Count'],
  ...['EnableAIEngine', 'AI_ConfidenceThreshold'],
];

const isMarked = (settings: Settings): boolean =>
  isLabRun(settings) || MARKS.filter((name) => Object.hasOwn(settings, name)).length >= 2;

/** Whether the backtest on display is that of a Custom Build. Its source knows best, where the trader has given it. */
export const isOfCustomBuild = (): boolean =>
  isConfirmed() ? isULVRGeneratedCode(SA.mqlSource) : isMarked(SA.settings);

/** The price distance that another author's input counts in, if that is known. */
const stepOf = (report: Report, name: string): number | undefined =>
  report.summary._severalSymbols ? undefined : distanceStep(report, name);

/** Without the traces of binary fractions, and of spreads. */
const rounded = (value: number): number => Number(value.toPrecision(4));

/** What the terminal lists without decimals takes none. */
const isWhole = ({ settings }: Report, name: string): boolean => /^\d+$/.test(String(settings[name]));

/** A distance in pips as an input's value, or why the input is left alone. */
export function ownDistance(
  report: Report,
  name: string,
  pips: number,
  isOurs: boolean,
): { value: string; unfit?: undefined } | { value?: undefined; unfit: string } {
  if (isOurs) return { value: String(pips) };
  const step = stepOf(report, name);
  if (!step) return { unfit: 'the tested trades do not tell in which unit it counts' };
  const exact = rounded((pips * pipOf(report)) / step);
  const value = isWhole(report, name) ? Math.round(exact) : exact;
  const isClose = Math.abs(value - exact) <= 0.1 * exact;
  return isClose ? { value: String(value) } : { unfit: 'it takes whole numbers, and none is near this distance' };
}

/** The other way round; nothing where the unit is not known. */
export function inPips(report: Report, name: string, value: number, isOurs: boolean): number | undefined {
  if (isOurs) return value;
  const step = stepOf(report, name);
  return step && rounded((value * step) / pipOf(report));
}
