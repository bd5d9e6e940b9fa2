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

type Compared = Pick<ConditionRecord, 'indicator' | 'component' | 'operator' | 'compareType' | 'compareComponent'>;

const inPlaceOf = (right: string, wrong: string): string => `“${right}” in place of “${wrong}”`;

/**
 * What is still wrong for SELL in a condition of BUY whose operator was turned round: "“Lower” in place of “Upper”", or
 * "“ADX >” in place of “ADX <”".
 */
export function changeForSell(condition: Compared): string | undefined {
  const { indicator, component, operator, compareType, compareComponent } = condition;
  const name = component === 'Value' ? indicator : component;
  const isWithComponent = compareType === 'component';
  const strength = STRENGTHS[name];
  if (!strength) {
    // "Close above Open" is right once its operator is turned round. A close at the high has to become one at the low.
    const level = isWithComponent && !LEVELS[name] ? compareComponent : name;
    const right = LEVELS[level];
    return right && right !== compareComponent ? inPlaceOf(right, level) : undefined;
  }
  // "+DI above -DI" is right then, too, but not "Lower Wick above Body".
  if (isWithComponent && strength === compareComponent) return undefined;
  const now = turned(operator);
  if (now === operator) return strength === name ? undefined : inPlaceOf(strength, name);
  if (!isWithComponent) return inPlaceOf(`${strength} ${operator}`, `${name} ${now}`);
  const than = STRENGTHS[compareComponent] ?? compareComponent;
  return inPlaceOf(`${strength} ${operator} ${than}`, `${name} ${now} ${compareComponent}`);
}
