/** The hours and days that an Expert Advisor blocks, where it lists them one by one: "22, 23". */
import { DAY_NAMES } from '../../base/format';
import { unquoted } from '../../mql_tools/source/changes/typed_value';
import type { Settings } from '../../report_analysis/types';

const partsOf = (text: string): string[] => (text.trim() ? text.split(',').map((part) => part.trim()) : []);

/** The hours of a list, which may call them "03:xx" as our pages do. Nothing for other texts, such as "22:00-23:30". */
export function hourList(text: string): number[] | undefined {
  const parts = partsOf(text).map((part) => part.replace(/:xx$/, ''));
  return parts.every((part) => /^\d{1,2}$/.test(part) && Number(part) < 24) ? parts.map(Number) : undefined;
}

/** Writes hours as the present list does: code that looks for "03" finds no "3". The same hours change nothing. */
export function hoursLike(own = '', hours: string): string {
  const read = (text: string) => hourList(unquoted(text))?.sort().join();
  if (read(own) === read(hours)) return own;
  return /\b0\d/.test(own) ? hours.replace(/\b\d\b/g, '0$&') : hours;
}

/** The days of a list, from "Sun" to "Sat"; nothing for other texts. */
export function dayList(text: string): string[] | undefined {
  const parts = partsOf(text);
  return parts.every((part) => DAY_NAMES.includes(part)) ? parts : undefined;
}

/** The hours that were blocked in the backtest. They have no trades, so nothing in its report speaks against them. */
export const blockedHours = ({ BlockedHours = '' }: Settings): number[] => hourList(String(BlockedHours)) ?? [];
