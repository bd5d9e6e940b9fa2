/** What would make an Expert Advisor do something else than the forms say. */
import { all, byId } from '../base/dom';
import type { ControlId, NumberId, TickId } from './all_controls';
import { LIST_LABELS } from './condition_choices';
import { FORMS, headingOf } from './places';
import { readConditions } from './read_conditions';
import { isOn, numberIn, textOf } from './read_controls';
import { slotParameters, type TierField, tierField, usedSlots } from './read_rows';
import type { Slot } from './slot_fields';

export interface Fault {
  /** The id of the control that the trader can mend, or of the list that it stands in. */
  control: string;
  /** Leads there by itself: "Indicators, MACD, Fast: -12 is below 0." */
  text: string;
}

type Field = HTMLInputElement | HTMLSelectElement;

/** A hidden setting counts for nothing, but hedging by indicators still takes its figures from the fixed losses. */
const UNUSED = '.panel[hidden]:not(#fixedLossHedging), .row-field[hidden]';

/** Emptied, these have no start value to fall back on; a distance only while its tick is on. */
const NEEDED: { [Id in ControlId]?: TickId | 'always' } = {
  symbol: 'always',
  lotSize: 'always',
  magicNumber: 'always',
  buyTakeProfit: 'useBuyTP',
  buyStopLoss: 'useBuySL',
  sellTakeProfit: 'useSellTP',
  sellStopLoss: 'useSellSL',
};
/** Losses that trip a protection: 0 would switch off what the form shows as on. */
const LOSS_LIMITS: readonly NumberId[] = ['maxDailyLossAmount', 'gridMaxFloatingLoss'];

/** Whole numbers of an EA end here; prices and indicator values may be larger. */
const MOST = 2 ** 31 - 1;

/** Numbers reach the EA as typed. A grid with a spacing of -30, for one, would open all its levels at once. */
function wrongNumber(id: string, min: string, value: string): string | false {
  const typed = Number(value);
  if (min && Number(min) >= 0 && typed < 0) return `${value} is below 0`;
  if (Math.abs(typed) > (min ? MOST : 1e15)) return `${value} is too large`;
  if (id === 'magicNumber') return !(/^\d+$/.test(value) && typed <= MOST) && `a whole number up to ${MOST} is needed`;
  return (
    value !== '' && typed === 0 && (LOSS_LIMITS as readonly string[]).includes(id) && 'an amount above 0 is needed'
  );
}

/** What TP1 leaves of a grid position gets SL2, on the side of the profit. */
function isBeyondTarget(field: Field): boolean {
  const row = field.closest('.grid-row');
  if (!row || field.dataset.field !== 'SL2' || field.disabled) return false;
  const figure = (name: TierField) => numberIn(tierField(row, name).value, 0);
  return figure('Count') > 0 && figure('TP1') > 0 && figure('SL2') >= figure('TP1');
}

function faultOf(field: Field): string | false {
  // A file may name what a list does not offer. The EA would take something else, or leave the condition out.
  if (field instanceof HTMLSelectElement) return field.selectedIndex < 0 && 'nothing is chosen';
  const needed = NEEDED[field.id as ControlId];
  if (needed && !field.value.trim() && (needed === 'always' || isOn(needed))) return 'this cannot be empty';
  if (isBeyondTarget(field)) return 'this stop has to lie before TP1, or the rest closes together with the first part';
  return field.type === 'number' && wrongNumber(field.id, field.min, field.value);
}

const withoutBadge = (label: Element): string =>
  Array.from(label.childNodes, (part) => ((part as Element).className === 'it-info' ? '' : part.textContent)).join('');

/** "Indicators, MACD, Fast" leads a trader to the field. */
function placeOf(field: Field, page?: string): string {
  const row = field.closest('.condition-row')?.querySelector('.row-title');
  const [label] = field.labels ?? [];
  return [page, headingOf(field), row?.textContent, label ? withoutBadge(label) : field.ariaLabel]
    .map((words) => words?.trim())
    .filter(Boolean)
    .join(', ');
}

const faultyFields = (): Fault[] =>
  FORMS.flatMap(({ id, title }) =>
    all<Field>(`#${id} :is(select, input)`).flatMap((field) => {
      const fault = faultOf(field);
      if (!fault || field.closest(UNUSED)) return [];
      return { control: field.id || field.closest('[id]')!.id, text: `${placeOf(field, title)}: ${fault}.` };
    }),
  );

/** A file may name any direction, and the page then marks "SELL Only". */
const unknownDirection = (): Fault[] =>
  ['BUY', 'BOTH', 'SELL'].includes(textOf('tradeDirection'))
    ? []
    : [{ control: 'tradeDirection', text: 'Trade Direction: choose it on Basic Parameters.' }];

/** An entry list that reads as empty is always true: the EA would enter at every chance. */
const silentLists = (): Fault[] =>
  (['buyEntry', 'sellEntry'] as const)
    .filter((list) => [`${list}Conditions`, `${list}AdvConditions`].some((id) => byId(id)?.childElementCount))
    .filter((list) => !readConditions(list).length)
    .map((list) => ({
      control: `${list}Conditions`,
      text: `${LIST_LABELS[list]} Conditions: no condition has a timeframe. Tick at least one.`,
    }));

/** iCustom takes its arguments by position: without a value in between, all later ones move up. */
function gaps(slot: Slot): Fault[] {
  const parameters = slotParameters(slot);
  const last = parameters.findLastIndex(({ value }) => value !== '');
  return parameters.flatMap(({ name, value }, n) =>
    value === '' && n < last
      ? {
          control: `ci-${slot}-params`,
          text: `Custom Indicator ${slot + 1}: parameter ${n + 1}${name && ` (${name})`} has no value, but a later one has.`,
        }
      : [],
  );
}

/** None when an EA can be built, or tested, from the forms as they stand. */
export const formFaults = (): Fault[] => [
  ...unknownDirection(),
  ...silentLists(),
  ...faultyFields(),
  ...usedSlots().flatMap(gaps),
];
