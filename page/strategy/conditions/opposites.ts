import type { ConditionRecord } from '../records';

const OPPOSITE: Record<string, string> = {
  '>': '<',
  '<': '>',
  '>=': '<=',
  '<=': '>=',
  crosses_above: 'crosses_below',
  crosses_below: 'crosses_above',
};

/** An operator turned round: above becomes below. */
export const turned = (operator: string): string => OPPOSITE[operator] ?? operator;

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

/**
 * What is still wrong for SELL in a condition of BUY whose operator was turned round: "“Lower” in place of “Upper”", or
 * "“ADX >” in place of “ADX <”".
 */
export function changeForSell({
  indicator,
  component,
  operator,
  compareType,
  compareComponent,
}: Pick<ConditionRecord, 'indicator' | 'component' | 'operator' | 'compareType' | 'compareComponent'>):
  | string
  | undefined {
  const name = component === 'Value' ? indicator : component;
  const other = STRENGTHS[name] ?? LEVELS[name];
  const isStrength = name in STRENGTHS;
  const isWithComponent = compareType === 'component';
  // "+DI above -DI" and "Close above Open" are right once their operator is turned round, "Lower Wick above Body" is not.
  if (!other || (isWithComponent && (!isStrength || other === compareComponent))) return undefined;
  const now = turned(operator);
  if (isStrength && now !== operator) {
    const [than, thanNow] = isWithComponent
      ? [` ${STRENGTHS[compareComponent] ?? compareComponent}`, ` ${compareComponent}`]
      : ['', ''];
    return `“${other} ${operator}${than}” in place of “${name} ${now}${thanNow}”`;
  }
  return other === name ? undefined : `“${other}” in place of “${name}”`;
}
