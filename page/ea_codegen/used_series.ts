import type { ConditionRow, Timeframe } from '../custom_build/records';
import { INDICATORS, type IndicatorFlag } from './indicator_table';
import { suffixOf, TIMEFRAMES } from './timeframes';

interface Users extends Record<IndicatorFlag, boolean> {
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
export function completed<T extends Users>(form: T): T & { timeframesArray: Timeframe[] } {
  const rows = allRows(form);
  const code = manualTexts(form).join('\n');
  const isRead = (stem: string, label: Timeframe) => new RegExp(`\\b${stem}_${suffixOf(label)}_`).test(code);

  const flags = INDICATORS.filter(
    ({ name, stem }) => rows.some((row) => row.indicator === name) || TIMEFRAMES.some((label) => isRead(stem, label)),
  ).map(({ flag }) => [flag, true]);
  const used = TIMEFRAMES.filter(
    (label) =>
      rows.some((row) => row.timeframe === label || row.compareTimeframe === label) ||
      INDICATORS.some(({ stem }) => isRead(stem, label)),
  );
  return { ...form, ...Object.fromEntries(flags), timeframesArray: used.length ? used : ['M5'] };
}

/** The rows of all six lists. */
export const allRows = (form: Users): ConditionRow[] => [
  ...form.buyEntryConditions,
  ...form.sellEntryConditions,
  ...form.buyExitConditions,
  ...form.sellExitConditions,
  ...form.positionManagement.buyHedgeExit.advancedConditions,
  ...form.positionManagement.sellHedgeExit.advancedConditions,
];

/** The trader's own code, box by box. */
export const manualTexts = (form: Users): string[] => [
  form.buyEntryManual,
  form.sellEntryManual,
  form.buyExitManual,
  form.sellExitManual,
  form.manualPreTrade,
  form.manualGlobalVars,
  form.manualOnInit,
  form.manualOnDeinit,
];
