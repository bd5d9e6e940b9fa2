/** What would make the generated EA do something else than the forms say. A generation asks first, and stops. */

import { PAGES } from '../app_shell/pages';
import { all, byId } from '../base/dom';
import { LIST_LABELS } from '../strategy/condition_choices';
import { INDICATORS } from '../strategy/indicators';
import { text } from '../strategy/readings';
import { SLOTS } from '../strategy/slot_fields';
import { slotInUse, slotParameters } from './indicator_slots';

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

const HEADINGS = ['Build', 'Risk & Positions', 'Filters'];
const FORMS = PAGES.filter(({ heading }) => heading && HEADINGS.includes(heading));
/** A hidden setting counts for nothing, but hedging by indicators still takes its figures from the fixed losses. */
const UNUSED = '.panel[hidden]:not(#fixedLossHedging), .row-field[hidden]';

type Field = HTMLInputElement | HTMLSelectElement;

const withoutBadge = (label: Element): string =>
  Array.from(label.childNodes, (part) => ((part as Element).className === 'it-info' ? '' : part.textContent)).join('');

/** "Indicators, MACD, Fast" leads a trader to the field. */
function placeOf(field: Field, page?: string): string {
  const indicator = INDICATORS.find(({ params }) => params?.some((param) => param === field.id));
  const section = field.closest('.section, .card')?.querySelector('.section-title, .card-title');
  const row = field.closest('.condition-row')?.querySelector('.row-title');
  const [label] = field.labels ?? [];
  return [
    page,
    indicator?.name ?? section?.textContent,
    row?.textContent,
    label ? withoutBadge(label) : field.ariaLabel,
  ]
    .map((text) => text?.trim())
    .filter(Boolean)
    .join(', ');
}

const faultyFields = <T extends Field>(selector: string, faultOf: (field: T) => string): string[] =>
  FORMS.flatMap(({ id, title }) =>
    all<T>(`#${id} ${selector}`)
      .filter((field) => faultOf(field) && !field.closest(UNUSED))
      .map((field) => `${placeOf(field, title)}: ${faultOf(field)}.`),
  );

/** A file may name what a list does not offer. The EA would take something else, or leave the condition out. */
const emptyLists = (): string[] =>
  faultyFields<HTMLSelectElement>('select', ({ selectedIndex }) => (selectedIndex < 0 ? 'nothing is chosen' : ''));

/** Whole numbers of an EA end here; prices and indicator values may be larger. */
const MOST = 2 ** 31 - 1;

/** Numbers reach the EA as typed. A grid with a spacing of -30, for one, would open all its levels at once. */
const impossibleNumbers = (): string[] =>
  faultyFields<HTMLInputElement>('input[type="number"]', ({ min, value }) => {
    const typed = Number(value);
    if (min && Number(min) >= 0 && typed < 0) return `${value} is below 0`;
    return Math.abs(typed) > (min ? MOST : 1e15) ? `${value} is too large` : '';
  });

/** One line for each fault; none when the forms can be generated. */
export const formFaults = (): string[] => [
  ...unknownDirection(),
  ...silentLists(),
  ...emptyLists(),
  ...impossibleNumbers(),
  ...SLOTS.filter(slotInUse).flatMap(gaps),
];
