/** How the generator reads the forms: an emptied field counts as its fallback, a typed 0 stays 0. */
import { byId } from '../base/dom';

type Control = HTMLInputElement & HTMLSelectElement;

/** Something on the form that the user can mend; the text names the field. */
export class FormError extends Error {}

function needed(id: string): Control {
  const control = byId<Control>(id);
  if (!control) throw new Error(`the form has no control "${id}"`);
  return control;
}

export const ticked = (id: string): boolean => needed(id).checked;
export const tickedIfThere = (id: string, missing = false): boolean => byId<Control>(id)?.checked ?? missing;

export const text = (id: string): string => needed(id).value;
export const choice = <T extends string = string>(id: string, fallback: NoInfer<T>): T =>
  (byId<Control>(id)?.value || fallback) as T;
export const radio = <T extends string = string>(name: string, fallback: NoInfer<T>): T =>
  (document.querySelector<Control>(`input[name="${name}"]:checked`)?.value || fallback) as T;

const parsed = (id: string, parse: (text: string) => number, fallback: number): number => {
  const value = parse(byId<Control>(id)?.value ?? '');
  return Number.isNaN(value) ? fallback : value;
};
export const whole = (id: string, fallback: number): number =>
  parsed(id, (value) => Number.parseInt(value, 10), fallback);
export const decimal = (id: string, fallback: number): number => parsed(id, Number.parseFloat, fallback);

/** The loss that trips a protection. 0 would switch off what the form shows as on. */
export function lossLimit(id: string, label: string, fallback: number, isUsed: boolean): number {
  const amount = decimal(id, fallback);
  if (isUsed && amount <= 0) throw new FormError(`"${label}" needs an amount above 0.`);
  return amount;
}

/** A volume, a distance or a mark, which stands in the source as it was typed. */
export function typedNumber(id: string, label: string): string {
  const value = text(id).trim();
  if (value === '' || !Number.isFinite(Number(value))) throw new FormError(`"${label}" needs a number.`);
  if (Number(value) < 0) throw new FormError(`"${label}" cannot be below 0.`);
  return value;
}
