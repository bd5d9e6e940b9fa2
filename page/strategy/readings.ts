import { byId } from '../base/dom';
import { readTimeWindows } from '../custom_build/time_windows';
import type { Reader } from './not_in_ea';

/** How the file and the remarks read a control: nothing here fails, a missing control counts as empty. */
export const text = (id: string): string => byId<HTMLInputElement>(id)?.value ?? '';
export const on = (id: string): boolean => byId<HTMLInputElement>(id)?.checked ?? false;
export const number = (id: string): number => Number.parseFloat(text(id)) || 0;
export const whole = (id: string): number => Number.parseInt(text(id), 10) || 0;

export const form: Reader = {
  text,
  on,
  number,
  timeWindows: readTimeWindows,
  newsEvents: () => window.fetchedNewsEvents,
};
