import type { Feature } from './feature';

/** Persian and Arabic have digits and a decimal sign of their own, and use no comma. */
const isCommaDecimal = (): boolean => (0.5).toLocaleString(navigator.language) === '0,5';

/** "0,5" or the comma alone. In "10,000.50" and "1,234,567" commas group the thousands. */
const hasOnlyComma = (text: string): boolean => /^[^.,]*,[^.,]*$/.test(text);

/** A 0 begins no thousands: also on an English computer, "0,5" is a half. */
const followsZero = (before: string, typed: string): boolean => /^-?0?,/.test(typed === ',' ? before + typed : typed);

/**
 * Number fields are English, as the page is, and drop each comma: a risk of "0,5" would become 05. Where people write
 * decimals with a comma, it types a point; so does that of a number pad, which has no other key for it.
 */
export const decimalComma: Feature = {
  tag: 'decimal comma',
  load() {
    let key = '';
    const notice = ({ code }: KeyboardEvent) => {
      key = code;
    };
    document.addEventListener('keydown', notice, { capture: true });
    document.addEventListener('beforeinput', (event) => {
      const { target, data } = event;
      if (!(target instanceof HTMLInputElement) || target.type !== 'number' || !data || !hasOnlyComma(data)) return;
      const fromNumberPad = data === ',' && key === 'NumpadDecimal';
      if (isCommaDecimal() || fromNumberPad || followsZero(target.value, data)) {
        event.preventDefault();
        // What is dropped onto a field comes before the focus does.
        target.focus();
        // The one way to type into a number field that Undo knows, too.
        document.execCommand('insertText', false, data.replace(',', '.'));
      } else if (!/,\d{3}/.test(data)) window.showToast('Write decimals with a point, as in 0.5', 'yl');
    });
  },
};
