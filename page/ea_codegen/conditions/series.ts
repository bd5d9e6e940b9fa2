import { INDICATORS } from '../indicator_table';
import { suffixOf, TIMEFRAMES } from '../timeframes';

/** An indicator on a timeframe, as far back as a condition reads it. */
export interface SeriesRead {
  indicator: string;
  timeframe: string;
  /** The deepest index: 1 is the last closed bar. */
  index: number;
  /** The condition is false while the history is shorter; the others wait for it. */
  canMiss?: true;
}

const ARRAYS: Record<string, string> = {
  Histogram: 'hist',
  '%K': 'k',
  '%D': 'd',
  ADX: 'main',
  '+DI': 'plus',
  '-DI': 'minus',
  SpanA: 'spanA',
  SpanB: 'spanB',
};

/** The array that holds a component, such as macd_h1_hist; an unknown component is the indicator's main line. */
export function arrayName(indicator: string, component: string, timeframe: string): string | undefined {
  const row = INDICATORS.find(({ name }) => name === indicator);
  if (!row) return undefined;
  const name = ARRAYS[component] ?? component.toLowerCase();
  const [first] = Object.keys(row.arrays);
  const mainLine = Object.keys(row.arrays).find((array) => row.arrays[array] === 0) ?? first;
  return `${row.stem}_${suffixOf(timeframe)}_${Object.hasOwn(row.arrays, name) ? name : mainLine}`;
}

/** Every tick is sure of this many bars, so that code may count through the newest ones. */
const SURE_BARS = 50;

/** The arrays that code of the trader reads: `rsi_m5_value[4]`, or `[i]` for any of the newest bars. */
export const readsInCode = (code: string): SeriesRead[] =>
  INDICATORS.flatMap(({ name, stem }) =>
    TIMEFRAMES.flatMap((timeframe) =>
      [...code.matchAll(new RegExp(`\\b${stem}_${suffixOf(timeframe)}_\\w+\\s*\\[([^\\]]*)\\]`, 'g'))].map(
        ([, index]) =>
          /^\s*\d+\s*$/.test(index!)
            ? { indicator: name, timeframe, index: Number(index) }
            : { indicator: name, timeframe, index: SURE_BARS - 1, canMiss: true as const },
      ),
    ),
  );
