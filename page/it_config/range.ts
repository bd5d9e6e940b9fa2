/** Number fields whose value MetaTrader could not use as meant. Nothing is corrected: the trader decides. */
import { thousandsMeant } from '../base/decimal_comma';
import { type Control, enginePage, nameOf, startValue } from './controls';
import { presetControls } from './preset';

export interface RangeProblem {
  name: string;
  text: string;
  reason: string;
  min: string;
  max: string;
  /** Why no engine is built with it: it cannot be meant. */
  refusal?: string;
}

const isNumberField = (control: Control): control is HTMLInputElement =>
  control instanceof HTMLInputElement && control.type === 'number' && !control.readOnly && !control.disabled;

/** Where an engine's own stop is 837, "1.700" is one right beside the price. What is 100 or more there has no decimals. */
export function misreading(own: string | undefined, typed: string): string | undefined {
  const meant = Number(own) >= 100 && thousandsMeant(typed);
  return meant ? `reads ${Number(typed)}, not ${meant}` : undefined;
}

/** What is wrong with a control's value, in the words of the preview. */
export function rangeFault(control: Control): string | undefined {
  if (!isNumberField(control)) return undefined;
  const { value: text, min, max } = control;
  const value = text.trim() ? Number(text) : Number.NaN;
  if (!Number.isFinite(value)) return 'not a number';
  if (min && value < Number(min)) return `below minimum ${min}`;
  return max && value > Number(max) ? `above maximum ${max}` : misreading(startValue(control), text);
}

function mark(field: Control): void {
  if (rangeFault(field)) field.setAttribute('aria-invalid', 'true');
  else field.removeAttribute('aria-invalid');
}

/** Also marks the fields on their card, or takes the marks away. */
export const rangeProblems = (): RangeProblem[] =>
  presetControls()
    .filter(isNumberField)
    .flatMap((field) => {
      mark(field);
      const reason = rangeFault(field);
      const { value: text, min, max, dataset } = field;
      const refusal = 'percent' in dataset && text !== '' ? `is ${text} %` : misreading(startValue(field), text);
      return reason ? { name: nameOf(field), text, reason, min, max, refusal } : [];
    });

/** A field is marked when it is left with a wrong value, and no longer as soon as its value is right again. */
export function wireRangeMarks(): void {
  enginePage()?.addEventListener('change', ({ target }) => {
    if (target instanceof HTMLInputElement && target.matches('[data-eng-input]')) mark(target);
  });
  enginePage()?.addEventListener('input', ({ target }) => {
    if (target instanceof HTMLInputElement && target.matches('[data-eng-input][aria-invalid]')) mark(target);
  });
}
