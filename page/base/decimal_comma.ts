import type { Feature } from './feature';

/** Persian and Arabic have digits and a decimal sign of their own, and use no comma. */
const isCommaDecimal = (): boolean => (0.5).toLocaleString(navigator.language) === '0,5';

/** "0,5", "1.234,5" or the comma alone. In "10,000.50" and "1,234,567" commas group the thousands. */
const endsInDecimals = (text: string): boolean => /^[^,]*,[^.,]*$/.test(text);

/** A 0 begins no thousands: also on an English computer, "0,5" is a half. */
const followsZero = (before: string, typed: string): boolean => /^-?0?,/.test(typed === ',' ? before + typed : typed);

/** Not of "10,000": three digits are thousands. */
const areDecimals = (behindComma: string): boolean => /^(?!\d{3}(?!\d))\d/.test(behindComma);

/** "25.000" reads 25. Nobody ends decimals in a 0, and "0.250" begins no thousands. */
const areGrouped = (text: string): boolean =>
  /^-?[1-9]\d{0,2}\.\d\d0$/.test(text) && (10_000).toLocaleString(navigator.language) === '10.000';

/**
 * Number fields are English, as the page is, and drop each comma: a risk of "0,5" would become 05. Where people write
 * decimals with a comma, it types a point; so does that of a number pad, which has no other key for it.
 */
export const decimalComma: Feature = {
  tag: 'decimal comma',
  load() {
    /** The key that was pressed last, by its place. */
    let key = '';
    /** Where a field has dropped a comma: what follows tells whether it was one of thousands. */
    let dropped: { field: HTMLInputElement; before: string } | undefined;
    const warn = ({ value }: HTMLInputElement) =>
      value && window.showToast(`This reads ${value}. Write decimals with a point, as in 0.5`, 'yl');

    const noteKey = ({ code }: KeyboardEvent) => {
      key = code;
    };
    document.addEventListener('keydown', noteKey, { capture: true });
    document.addEventListener('beforeinput', (event) => {
      const { target, data } = event;
      if (!(target instanceof HTMLInputElement) || target.type !== 'number' || !data || !endsInDecimals(data)) return;
      // Who comes to a field with the Tab key has all of it selected, and types in its place.
      const before = String(getSelection()) === target.value ? '' : target.value;
      const fromNumberPad = data === ',' && key === 'NumpadDecimal';
      // Figures are also copied from English pages, such as this one: "10,000" is not ten.
      const isDecimal = isCommaDecimal() && (data === ',' || data.includes('.') || areDecimals(data.split(',')[1]!));
      // What an input method composes cannot be taken back, but of a comma the field keeps nothing.
      const canReplace = event.cancelable || data === ',';
      if (canReplace && (isDecimal || fromNumberPad || followsZero(before, data))) {
        event.preventDefault();
        // What is dropped onto a field comes before the focus does.
        target.focus();
        // The one way to type into a number field that Undo knows, too.
        document.execCommand('insertText', false, data.replaceAll('.', '').replace(',', '.'));
      } else if (data === ',') dropped = { field: target, before };
      // The field has not taken the text yet.
      else if (isCommaDecimal() || areDecimals(data.split(',')[1]!)) setTimeout(warn, 0, target);
    });
    document.addEventListener('change', ({ target }) => {
      const { field, before = '' } = dropped ?? {};
      // Whoever has corrected it knows.
      if (field && field === target && field.value.startsWith(before) && areDecimals(field.value.slice(before.length)))
        warn(field);
      if (target instanceof HTMLInputElement && target.type === 'number' && areGrouped(target.value)) {
        const whole = target.value.replace('.', '');
        window.showToast(`This reads ${target.valueAsNumber}. Write thousands without a point, as in ${whole}`, 'yl');
      }
      dropped = undefined;
    });
  },
};
