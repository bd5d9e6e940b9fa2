/** A paste may be longer than a question. The browser would drop its end without a word: in a log, what happened last. */

/** The times of a log's lines. */
const CLOCK = /\d\d:\d\d:\d\d/;

/** What fits into this many characters: of a log the newest lines, which stand last, else the beginning. */
export function fitting(text: string, room: number): string {
  const lines = text.trimEnd();
  if (lines.length <= room || !CLOCK.test(lines)) return lines.slice(0, room);
  // With the sign before them, which tells whether the first line is whole.
  const end = lines.slice(-room - 1);
  return end.slice(Math.max(1, end.indexOf('\n') + 1));
}

export function tellLongPastes(box: HTMLTextAreaElement): void {
  box.addEventListener('beforeinput', (event) => {
    const text = event.data?.replace(/\r\n?/g, '\n') ?? '';
    const { value, selectionStart: start, selectionEnd: end, maxLength } = box;
    const room = maxLength - (value.length - (end - start));
    if (!/^insertFrom(Paste|Drop)$/.test(event.inputType) || text.length <= room) return;
    event.preventDefault();
    const kept = fitting(text, room);
    box.setRangeText(kept, start, end, 'end');
    box.scrollTop = box.scrollHeight;
    const what = text.startsWith(kept) ? 'the end was left out' : 'the newest lines were kept';
    window.showToast(`A question takes ${maxLength.toLocaleString('en')} characters: ${what}.`, 'yl');
  });
}
