/** The times that an Expert Advisor keeps free, where it lists them one by one: "22, 23". Other forms are its author's. */
import { DAY_NAMES } from '../../base/format';
import { unquoted } from '../../mql_tools/source/changes/typed_value';
import type { Settings } from '../../report_analysis/types';

const partsOf = (text: string): string[] => (text.trim() ? text.split(',').map((part) => part.trim()) : []);

/** Also as our pages name them: "03:xx". Nothing where the text is no such list, as "22:00-23:30". */
export function hourList(text: string): number[] | undefined {
  const parts = partsOf(text).map((part) => part.replace(/:xx$/, ''));
  return parts.every((part) => /^\d{1,2}$/.test(part) && Number(part) < 24) ? parts.map(Number) : undefined;
}

/** Hours as a list writes them that is there: whoever looks for "03" finds no 3. The same hours are no change. */
export function hoursLike(own = '', hours: string): string {
  const read = (text: string) => hourList(unquoted(text))?.sort().join();
  if (read(own) === read(hours)) return own;
  return /\b0\d/.test(own) ? hours.replace(/\b\d\b/g, '0$&') : hours;
}

/** "Sun" to "Sat". */
export function dayList(text: string): string[] | undefined {
  const parts = partsOf(text);
  return parts.every((part) => DAY_NAMES.includes(part)) ? parts : undefined;
}

/** Those that its Expert Advisor blocked: without trades, nothing in the report speaks against them any more. */
export const blockedHours = ({ BlockedHours = '' }: Settings): number[] => hourList(String(BlockedHours)) ?? [];
