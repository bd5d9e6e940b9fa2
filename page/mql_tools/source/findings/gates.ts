import { DAY_NAMES } from '../../../base/format';
import { type Place, SourceView } from '../reading/view';

/**
 * The gates that keep new trades out of some hours and days each carry their list: `int _bh[]={3,14};`. The trader
 * reads the same beside the gate's input, and all of it changes together.
 */
export type Blocked = 'hours' | 'days';
const LISTS = { hours: '_bh', days: '_bd' } as const satisfies Record<Blocked, string>;

const ANY_DAYS = `(?:none|(?:${DAY_NAMES.join('|')})(?:,(?:${DAY_NAMES.join('|')}))*)`;

/** The days of a list by name: "1,5" reads "Mon,Fri". */
export const dayNames = (list: string): string =>
  list
    .match(/\d/g)
    ?.flatMap((day) => DAY_NAMES[Number(day)] ?? [])
    .join(',') || 'none';

/** Hours or days of several lists, each once and in order. What was blocked before has no trades, and stays blocked. */
export const together = (...lists: readonly (readonly number[])[]): number[] =>
  [...new Set(lists.flat())].sort((a, b) => a - b);

/** What stands between the braces of each list. */
const placesOf = ({ code }: SourceView, blocked: Blocked): Place[] =>
  [...code.matchAll(new RegExp(`\\bint\\s+${LISTS[blocked]}\\s*\\[\\s*\\]\\s*=\\s*\\{([^}]*)(?=\\})`, 'g'))].map(
    ({ 0: { length }, 1: list, index }) => ({ start: index + length - list!.length, end: index + length }),
  );

/** What the gates block, without blanks: "3,14". Nothing where the source has no such gate. */
export function blockedIn(source: SourceView, blocked: Blocked): string | undefined {
  const [first] = placesOf(source, blocked);
  return first && source.code.slice(first.start, first.end).replace(/\s/g, '');
}

export function setBlocked(source: SourceView, blocked: Blocked, list: string): SourceView {
  const places = placesOf(source, blocked).reverse();
  const changed = places.reduce((view, place) => view.replace(place, list), source);
  return blocked === 'hours' ? showHours(changed, list) : showDays(changed, list);
}

function showHours(source: SourceView, list: string): SourceView {
  const shown = source.input('BlockedHoursStr');
  return shown ? source.setValue(shown, `"${list}"`) : source;
}

/** Days are named in comments: behind the lists and behind the input. */
function showDays({ text }: SourceView, list: string): SourceView {
  const named = new RegExp(`^(.*\\b(?:${LISTS.days}|BlockBadDays)\\b.*//.*?)\\b${ANY_DAYS}$`, 'gm');
  return new SourceView(text.replace(named, (_, before: string) => before + dayNames(list)));
}
