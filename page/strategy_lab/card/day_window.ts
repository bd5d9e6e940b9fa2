/** The part of the price data that runs use: calendar days, both included. */
import { byId } from '../../base/dom';
import { dayStamp } from '../../base/format';
import { FieldFault } from '../fault';
import { showHint } from '../status';

const picker = (id: 'pyeFrom' | 'pyeTo') => byId<HTMLInputElement>(id)!;

/** Turns "2025-01-02" into "20250102"; undefined for a text without eight digits. */
function dayKey(text: string): string | undefined {
  const digits = text.slice(0, 10).replace(/\D/g, '');
  return digits.length === 8 ? digits : undefined;
}

/** Offers the days that the data has, and chooses all of them. Takes the times of the first and the last bar. */
export function offerDays(...ends: [first: number, last: number]): void {
  const [first, last] = ends.map((seconds) => dayStamp(new Date(seconds * 1000))) as [string, string];
  // Some browsers lock the year where all days are of one, and would take the digits of a typed year for the month.
  const yearBefore = `${Number(last.slice(0, 4)) - 1}-12-31`;
  const days = { min: first < yearBefore ? first : yearBefore, max: last };
  Object.assign(picker('pyeFrom'), days, { value: first });
  Object.assign(picker('pyeTo'), days, { value: last });
  showHint('pyeRangeHint', `Data spans ${first} → ${last} — full range loaded; edit From/To to narrow it.`);
}

export function clearDays(): void {
  for (const id of ['pyeFrom', 'pyeTo'] as const) picker(id).value = '';
}

/** Whether a date is still being typed. The "2" of 2025 already makes a date, in the year 2 and outside the data. */
export const isStillTyped = (): boolean => !picker('pyeFrom').validity.valid || !picker('pyeTo').validity.valid;

/** The chosen days, such as "2025-01-02"; `null` for an empty picker. */
export const chosenDays = () => ({ from: picker('pyeFrom').value || null, to: picker('pyeTo').value || null });

export interface DayWindow {
  day_from: number | null;
  day_to: number | null;
}

/**
 * Whether a picker shows a mistyped date. That of 31 June has an empty value, as for all days, and "30.06.2025" becomes
 * the year 3006, since the year comes first: a run would use all prices up to the last one.
 */
const isMistyped = ({ value, validity }: HTMLInputElement): boolean => validity.badInput || !/^(?:19|20|$)/.test(value);

export function runWindow(): DayWindow {
  for (const [name, id] of Object.entries({ From: 'pyeFrom', To: 'pyeTo' } as const))
    if (isMistyped(picker(id)))
      throw new FieldFault(`Date range: ${name} is no valid date. Correct it, or press ✕ for all days.`, [id]);
  const [from, to] = Object.values(chosenDays()).map((day) => Number(dayKey(day ?? '')) || null);
  if (from && to && from > to) throw new FieldFault('Date range: From is after To.', ['pyeFrom', 'pyeTo']);
  return { day_from: from!, day_to: to! };
}

/** Says how many of the file's bars a run used, unless the card shows other days than the run's `days` by now. */
export function showWindowHint(
  { bars, bars_total }: { bars?: number; bars_total?: number },
  days: ReturnType<typeof chosenDays>,
): void {
  if (typeof bars !== 'number' || typeof bars_total !== 'number' || bars === bars_total) return;
  const { from, to } = chosenDays();
  if (from !== days.from || to !== days.to) return;
  showHint('pyeRangeHint', `Window applied: ${bars.toLocaleString()} of ${bars_total.toLocaleString()} bars.`);
}
