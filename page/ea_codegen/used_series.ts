import type { IndicatorFlag } from '../strategy/indicators';
import type { ConditionRow } from '../strategy/records';
import { readsInCode, type SeriesRead } from './conditions/series';
import { INDICATORS } from './indicator_table';
import { TIMEFRAMES, type Timeframe } from './timeframes';

/** What of the form reads series. Its whole type is drawn from the result of `withUsedSeries`. */
interface SeriesUsers extends Record<IndicatorFlag, boolean> {
  buyEntryConditions: ConditionRow[];
  sellEntryConditions: ConditionRow[];
  buyExitConditions: ConditionRow[];
  sellExitConditions: ConditionRow[];
  positionManagement: Record<'buyHedgeExit' | 'sellHedgeExit', { advancedConditions: ConditionRow[] }>;
  buyEntryManual: string;
  sellEntryManual: string;
  buyExitManual: string;
  sellExitManual: string;
  manualPreTrade: string;
  manualGlobalVars: string;
  manualOnInit: string;
  manualOnDeinit: string;
}

/** Switches on what condition rows and the trader's own code read, so that no series is missing in the source. */
export function withUsedSeries<T extends SeriesUsers>(form: T): T & { timeframesArray: Timeframe[] } {
  const rows = allRows(form);
  const users = [...rows, ...readsInManualCode(form)];
  const indicators = new Set(users.map(({ indicator }) => indicator));
  const timeframes = new Set([
    ...users.map(({ timeframe }) => timeframe),
    ...rows.map(({ compareTimeframe }) => compareTimeframe),
  ]);
  const flags = INDICATORS.filter(({ name }) => indicators.has(name)).map(({ flag }) => [flag, true]);
  const used = TIMEFRAMES.filter((label) => timeframes.has(label));
  return { ...form, ...Object.fromEntries(flags), timeframesArray: used.length ? used : ['M5'] };
}

/** The rows of all six lists. */
const allRows = (form: SeriesUsers): ConditionRow[] => [
  ...form.buyEntryConditions,
  ...form.sellEntryConditions,
  ...form.buyExitConditions,
  ...form.sellExitConditions,
  ...form.positionManagement.buyHedgeExit.advancedConditions,
  ...form.positionManagement.sellHedgeExit.advancedConditions,
];

export const readsInManualCode = (form: SeriesUsers): SeriesRead[] =>
  readsInCode(
    [
      form.buyEntryManual,
      form.sellEntryManual,
      form.buyExitManual,
      form.sellExitManual,
      form.manualPreTrade,
      form.manualGlobalVars,
      form.manualOnInit,
      form.manualOnDeinit,
    ].join('\n'),
  );
