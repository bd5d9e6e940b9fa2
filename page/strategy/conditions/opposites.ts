import type { ConditionRecord } from '../records';
import { turned } from './operators';

const bothWays = (pairs: readonly (readonly [string, string])[]): Record<string, string> =>
  Object.fromEntries(
    pairs.flatMap(([one, other]) => [
      [one, other],
      [other, one],
    ]),
  );

/** Prices: where a BUY asks whether the upper one rises, a SELL asks whether the lower one falls. */
const LEVELS = bothWays([
  ['Upper', 'Lower'],
  ['High', 'Low'],
]);
const OF_BOTH_SIDES = ['ADX', 'ATR', 'Body', 'Range', 'Is Doji', 'Inside Bar', 'Candle Position'];
/** Strengths and shapes: a SELL asks the same as a BUY, but of the opposite one. */
const STRENGTHS = bothWays([
  ['+DI', '-DI'],
  ['Up', 'Down'],
  ['Upper Wick', 'Lower Wick'],
  ['Is Bullish', 'Is Bearish'],
  ['Bullish Engulfing', 'Bearish Engulfing'],
  ['Hammer', 'Shooting Star'],
  ['Bull Marubozu', 'Bear Marubozu'],
  ['Bull Harami', 'Bear Harami'],
  ['Tweezer Bottom', 'Tweezer Top'],
  ['Morning Star', 'Evening Star'],
  ...OF_BOTH_SIDES.map((name) => [name, name] as const),
]);
const oppositeOf = (name: string): string => LEVELS[name] ?? STRENGTHS[name] ?? name;

type Compared = Pick<ConditionRecord, 'indicator' | 'component' | 'operator' | 'compareComponent'>;

const inPlaceOf = (right: string, wrong: string): string => `“${right.trim()}” in place of “${wrong.trim()}”`;

/**
 * What is still wrong for SELL in a condition of BUY whose operator was turned round: "“Lower” in place of “Upper”", or
 * "“ADX >” in place of “ADX <”".
 */
export function changeForSell({ indicator, component, operator, compareComponent }: Compared): string | undefined {
  const name = component === 'Value' ? indicator : component;
  const now = turned(operator);
  const right = name in STRENGTHS ? operator : now;
  const [opposite, than] = [oppositeOf(name), oppositeOf(compareComponent)];
  // "+DI above -DI" is right once its operator is turned round: "-DI above +DI" says the same.
  if (opposite === compareComponent && turned(right) === now) return undefined;
  const isOther = opposite !== name;
  const isThanOther = than !== compareComponent;
  if (right !== now || (isOther && isThanOther))
    return inPlaceOf(`${opposite} ${right} ${than}`, `${name} ${now} ${compareComponent}`);
  if (isOther) return inPlaceOf(opposite, name);
  return isThanOther ? inPlaceOf(than, compareComponent) : undefined;
}
