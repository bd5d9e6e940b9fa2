import { arrayOf, MQL_INDICATORS } from '../indicator_table';
import { suffixOf, TIMEFRAMES } from '../timeframes';

/** An indicator on a timeframe, as far back as a condition reads it. */
export interface SeriesRead {
  indicator: string;
  timeframe: string;
  /** The deepest index: 1 is the last closed bar. */
  index: number;
  /** A history that is too short holds up no other condition. Without this mark, all conditions wait for it. */
  canMiss?: true;
}

/** The array that holds a component, such as macd_h1_hist; an unknown component is the indicator's main line. */
export function arrayName(indicator: string, component: string, timeframe: string): string | undefined {
  const row = MQL_INDICATORS.find(({ value }) => value === indicator);
  if (!row) return undefined;
  const name = arrayOf(component);
  const [first] = Object.keys(row.arrays);
  const mainLine = Object.keys(row.arrays).find((array) => row.arrays[array] === 0) ?? first;
  return `${row.stem}_${suffixOf(timeframe)}_${Object.hasOwn(row.arrays, name) ? name : mainLine}`;
}

/** `rsi_m5_handle`, `rsi_m5_value[4]` with its index, or the whole array `rsi_m5_value`, also in another one's index. */
const SERIES_IN_CODE = new RegExp(
  `\\b(${MQL_INDICATORS.map(({ stem }) => stem).join('|')})_(${TIMEFRAMES.map(suffixOf).join('|')})_(\\w+)(?=(?:\\s*\\[([^\\]]*)\\])?)`,
  'g',
);

/** OnTick does nothing while the history has fewer bars, so the trader's code may loop over this many. */
const SURE_BARS = 50;

/**
 * The series that the trader's own code names. At `[i]`, or in a function that gets the whole array, any of the newest
 * bars may be read.
 */
export const readsInCode = (code: string): SeriesRead[] =>
  [...code.matchAll(SERIES_IN_CODE)].map(([, stem, suffix, name, index = '']) => {
    const series = {
      indicator: MQL_INDICATORS.find((row) => row.stem === stem)!.value,
      timeframe: TIMEFRAMES.find((label) => suffixOf(label) === suffix)!,
    };
    if (name === 'handle') return { ...series, index: 0 };
    return { ...series, index: /^\s*\d+\s*$/.test(index) ? Number(index) : SURE_BARS - 1 };
  });
