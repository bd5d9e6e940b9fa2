import type { Feature } from './feature';

const isNumberField = (target: EventTarget | null): target is HTMLInputElement =>
  target instanceof HTMLInputElement && target.type === 'number';

/** "0,5" and "1.234,5", but not "10,000.50", and not "10,000": our own pages write thousands like that. */
const hasDecimals = (text: string): boolean =>
  /^[^,]*,\d[^.,]*$/.test(text) && !/^\D*[1-9]\d{0,2},\d{3}(?!\d)/.test(text);

/** "1.234,5" as 1234.5 */
const inEnglish = (text: string): string => text.replaceAll('.', '').replace(',', '.');

/** Whether people here write it so. Persian and Arabic have digits and a decimal sign of their own, and use no comma. */
const writes = (value: number, text: string): boolean => value.toLocaleString(navigator.language) === text;

/**
 * Whether a comma that is typed behind `before` begins decimals: where people write them so, on a number pad, which has no
 * other key for it, and behind a lone 0, which begins no thousands.
 */
const beginsDecimals = (before: string, key: string): boolean =>
  writes(0.5, '0,5') || key === 'NumpadDecimal' || /^-?0?$/.test(before);

/** "25.000" reads 25. Nobody ends decimals in a 0, and "0.250" begins no thousands. */
const hasThousands = (text: string): boolean => /^-?[1-9]\d{0,2}\.\d\d0$/.test(text) && writes(10_000, '10.000');

/** Tells where a field reads another number than was meant. `before` stood there when a comma was typed. */
function tellMisread({ value, valueAsNumber }: HTMLInputElement, before?: string): void {
  // Whoever has corrected it knows.
  const isLeft = before !== undefined && value.startsWith(before);
  const typed = isLeft ? `${before},${value.slice(before.length)}` : value;
  if (!hasDecimals(typed) && !hasThousands(typed)) return;
  const advice = typed.includes('.') ? 'thousands without a point' : 'decimals with a point';
  window.showToast(`This reads ${valueAsNumber}. Write ${advice}, as in ${inEnglish(typed)}`, 'yl');
}

/** Number fields are English, as the page is, and drop each comma: a risk of "0,5" would become 05. It types a point. */
export const decimalComma: Feature = {
  tag: 'decimal comma',
  load() {
    /** The key that was pressed last, by its place. */
    let key = '';
    /** The last comma that was typed. The field drops it, unless it has become a point. */
    let comma: { field: HTMLInputElement; before: string } | undefined;
    const noteKey = ({ code }: KeyboardEvent) => {
      key = code;
    };
    document.addEventListener('keydown', noteKey, { capture: true });
    document.addEventListener('beforeinput', (event) => {
      const { target, data } = event;
      if (!isNumberField(target) || !data?.includes(',')) return;
      const isTyped = data === ',';
      // What an input method composes as a whole cannot be taken back.
      if (!isTyped && !event.cancelable) return;
      // Who comes to a field with the Tab key has all of it selected, and types in its place.
      const before = String(getSelection()) === target.value ? '' : target.value;
      if (isTyped) comma = { field: target, before };
      if (!(isTyped ? beginsDecimals(before, key) : hasDecimals(data))) return;
      event.preventDefault();
      // What is dropped onto a field comes before the focus does.
      target.focus();
      // The one way to type into a number field that Undo knows, too.
      document.execCommand('insertText', false, inEnglish(data));
    });
    document.addEventListener('change', ({ target }) => {
      if (isNumberField(target)) tellMisread(target, comma?.field === target ? comma.before : undefined);
      comma = undefined;
    });
  },
};
