/** Number fields whose value MetaTrader could not use as meant. Nothing is corrected: the trader decides. */
import { type Control, enginePage, nameOf } from './controls';
import { presetControls } from './preset';

export interface RangeProblem {
  name: string;
  text: string;
  reason: string;
  min: string;
  max: string;
}

/** Also marks the field on its card, or takes the mark away. */
function checkField(field: HTMLInputElement): RangeProblem | undefined {
  const { value: text, min, max } = field;
  const value = text.trim() ? Number(text) : Number.NaN;
  const reason = !Number.isFinite(value)
    ? 'not a number'
    : min && value < Number(min)
      ? `below minimum ${min}`
      : max && value > Number(max)
        ? `above maximum ${max}`
        : undefined;
  if (reason) field.setAttribute('aria-invalid', 'true');
  else field.removeAttribute('aria-invalid');
  return reason ? { name: nameOf(field), text, reason, min, max } : undefined;
}

const isNumberField = (control: Control): control is HTMLInputElement =>
  control instanceof HTMLInputElement && control.type === 'number' && !control.readOnly && !control.disabled;

export const rangeProblems = (): RangeProblem[] =>
  presetControls()
    .filter(isNumberField)
    .flatMap((field) => checkField(field) ?? []);

/** A field is marked when it is left with a wrong value, and no longer as soon as its value is right again. */
export function wireRangeMarks(): void {
  enginePage()?.addEventListener('change', ({ target }) => {
    if (target instanceof HTMLInputElement && target.matches('[data-eng-input]') && isNumberField(target))
      checkField(target);
  });
  enginePage()?.addEventListener('input', ({ target }) => {
    if (target instanceof HTMLInputElement && target.matches('[data-eng-input][aria-invalid]')) checkField(target);
  });
}
