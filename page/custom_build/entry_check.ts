/** What would make the generated EA do something else than the forms say. A generation asks first, and stops. */
import { byId } from '../app_shell/dom';
import { LIST_LABELS } from './condition_choices';
import { slotInUse, slotParameters } from './indicator_slots';
import { text } from './readings';

/** A file may name any direction, and the page then marks "SELL Only". */
const unknownDirection = (): string[] =>
  ['BUY', 'BOTH', 'SELL'].includes(text('tradeDirection')) ? [] : ['Trade Direction: choose it on Basic Parameters.'];

/** An entry list that reads as empty is always true: the EA would enter at every chance. */
const silentLists = (): string[] =>
  (['buyEntry', 'sellEntry'] as const)
    .filter((list) => [`${list}Conditions`, `${list}AdvConditions`].some((id) => byId(id)?.childElementCount))
    .filter((list) => !window.readConditions(list).length)
    .map((list) => `${LIST_LABELS[list]} Conditions: no condition has a timeframe. Tick at least one.`);

/** iCustom takes its arguments by position: without a value in between, all later ones move up. */
function gaps(slot: number): string[] {
  const parameters = slotParameters(slot);
  const last = parameters.findLastIndex(({ value }) => value !== '');
  return parameters.flatMap(({ name, value }, n) =>
    value === '' && n < last
      ? [`Custom Indicator ${slot + 1}: parameter ${n + 1} (${name}) has no value, but a later one has.`]
      : [],
  );
}

/** One line for each fault; none when the forms can be generated. */
export const entryCheck = (): string[] => [
  ...unknownDirection(),
  ...silentLists(),
  ...[0, 1, 2].filter(slotInUse).flatMap(gaps),
];
