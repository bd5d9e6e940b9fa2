/** Number fields whose value MetaTrader could not use as meant. Nothing is corrected: the trader decides. */
import { type Control, enginePage, nameOf } from './controls';
import { presetControls } from './preset';

export interface RangeProblem {
  name: string;
  text: string;
  reason: string;
  min: string;
  max: string;
  /** A percentage that cannot be meant: no engine is built with it. */
  impossible: boolean;
}

const isNumberField = (control: Control): control is HTMLInputElement =>
  control instanceof HTMLInputElement && control.type === 'number' && !control.readOnly && !control.disabled;

/** What is wrong with a control's value, in the words of the preview. */
export function rangeFault(control: Control): string | undefined {
  if (!isNumberField(control)) return undefined;
  const { value: text, min, max } = control;
  const value = text.trim() ? Number(text) : Number.NaN;
  if (!Number.isFinite(value)) return 'not a number';
  if (min && value < Number(min)) return `below minimum ${min}`;
  return max && value > Number(max) ? `above maximum ${max}` : undefined;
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
      return reason
        ? { name: nameOf(field), text, reason, min, max, impossible: 'percent' in dataset && text !== '' }
        : [];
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
