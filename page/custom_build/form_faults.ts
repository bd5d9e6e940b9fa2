/** What would make the generated EA do something else than the forms say. A generation asks first, and stops. */
import { all, byId } from '../app_shell/dom';
import { PAGES } from '../app_shell/pages';
import { LIST_LABELS } from './condition_choices';
import { slotInUse, slotParameters } from './indicator_slots';
import { INDICATORS } from './indicators';
import { text } from './readings';
import { SLOTS } from './slot_fields';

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
/** Whole numbers of an EA end here; prices and indicator values may be larger. */
const MOST = 2 ** 31 - 1;

function faultOf({ min, value }: HTMLInputElement): string {
  const typed = Number(value);
  if (min && Number(min) >= 0 && typed < 0) return 'is below 0';
  return Math.abs(typed) > (min ? MOST : 1e15) ? 'is too large' : '';
}

/** Numbers reach the EA as typed. A grid with a spacing of -30, for one, would open all its levels at once. */
const impossibleNumbers = (): string[] =>
  FORMS.flatMap(({ id, title }) =>
    all<HTMLInputElement>(`#${id} input[type="number"]`)
      .filter((input) => faultOf(input) && !input.closest('.panel[hidden]'))
      .map((input) => {
        const indicator = INDICATORS.find(({ params }) => params?.some((param) => param === input.id));
        const section = input.closest('.section, .card')?.querySelector('.section-title, .card-title');
        const label = input.labels?.[0]?.textContent ?? input.ariaLabel;
        const place = [title, indicator?.name ?? section?.textContent, label]
          .map((text) => text?.trim())
          .filter(Boolean);
        return `${place.join(', ')}: ${input.value} ${faultOf(input)}.`;
      }),
  );

/** One line for each fault; none when the forms can be generated. */
export const formFaults = (): string[] => [
  ...unknownDirection(),
  ...silentLists(),
  ...impossibleNumbers(),
  ...SLOTS.filter(slotInUse).flatMap(gaps),
];
