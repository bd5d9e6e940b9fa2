/** What a condition can be made of: the lists on the pages, and the choices that a row offers. */
import { type Option, options } from '../../base/components';
import { type Html, html } from '../../base/html';
import { INDICATORS, type Indicator } from '../indicators';

/** Candles can be compared like an indicator, though they have no settings of their own. */
const CANDLE = {
  value: 'Candle',
  caption: 'Candle Filter',
  components: [
    ...['Open', 'High', 'Low', 'Close', 'Body', 'Range', 'Upper Wick', 'Lower Wick'],
    ...['Is Bullish', 'Is Bearish', 'Is Doji'],
    ...['Bullish Engulfing', 'Bearish Engulfing', 'Hammer', 'Shooting Star', 'Inside Bar', 'Bull Marubozu'],
    ...['Bear Marubozu', 'Bull Harami', 'Bear Harami', 'Tweezer Bottom', 'Tweezer Top', 'Morning Star'],
    ...['Evening Star', 'Candle Position'],
  ],
};

export const COMPONENTS: Record<string, readonly string[]> = Object.fromEntries(
  [...INDICATORS, CANDLE].map(({ value, components }) => [value, components]),
);

/** Headings among the indicators of a list. */
const HEADINGS: Record<Indicator['group'], string> = {
  trend: '── Trend ──────────',
  momentum: '── Momentum ────────',
  volatility: '── Vol / Volume ────',
};

/** The choices of an indicator list: the usual ones, then the others under the headings of their groups. */
export function groupedOptions(list: readonly Indicator[], words: 'value' | 'caption'): Html {
  const choices = (part: readonly Indicator[]) => options(part.map((row) => [row.value, row[words]]));
  const others = list.filter(({ usual }) => !usual);
  return html`${choices(list.filter(({ usual }) => usual))}${Object.entries(HEADINGS).map(
    ([group, heading]) =>
      html`<optgroup label="${heading}">${choices(others.filter((row) => row.group === group))}</optgroup>`,
  )}`;
}

export const INDICATOR_OPTIONS = html`${groupedOptions(INDICATORS, 'caption')}${options([[CANDLE.value, CANDLE.caption]])}`;
export const OPERATORS: readonly Option[] = ['>', '<', '>=', '<=', '=='];
export const COMPARE_TYPES: readonly Option[] = [
  ['value', 'Fixed Value'],
  ['previous', 'Previous Bar'],
  ['component', 'Another Component'],
  ['timeframe', 'Different Timeframe'],
];
export const CONNECTORS: readonly Option[] = [
  ['AND', 'AND (both must be true)'],
  ['OR', 'OR (either can be true)'],
  ['NONE', 'END (last condition)'],
];

/** The four lists of the Entry and Exit pages, in the order of the configuration file. */
export const LIST_LABELS = {
  buyEntry: 'BUY Entry',
  sellEntry: 'SELL Entry',
  buyExit: 'BUY Exit',
  sellExit: 'SELL Exit',
} as const;
export type StandardList = keyof typeof LIST_LABELS;
export const STANDARD_LISTS = Object.keys(LIST_LABELS) as StandardList[];

export interface RowKind {
  title: string;
  operators: readonly Option[];
  /** A hedge exit looks at one timeframe; the other rows at any number. */
  oneTimeframe?: true;
}
const STANDARD: RowKind = { title: 'Condition', operators: OPERATORS };
const HEDGE_EXIT: RowKind = { title: 'Exit Condition', operators: OPERATORS, oneTimeframe: true };
export const CONDITION_LISTS = {
  buyEntry: STANDARD,
  sellEntry: STANDARD,
  buyExit: STANDARD,
  sellExit: STANDARD,
  buyHedgeExit: HEDGE_EXIT,
  sellHedgeExit: {
    ...HEDGE_EXIT,
    operators: [...OPERATORS, '!=', ['crosses_above', 'Crosses Above'], ['crosses_below', 'Crosses Below']],
  },
} satisfies Record<string, RowKind>;
export type ListKey = keyof typeof CONDITION_LISTS;
