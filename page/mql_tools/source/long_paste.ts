import { isTooLong, TOO_LONG } from './reading/read';

/** A text box would hold the page for a long time while it lays out what is pasted or dropped into it. */
export function refuseLongPaste(box: HTMLElement): void {
  box.addEventListener('beforeinput', (event) => {
    if (!isTooLong(event.data ?? '')) return;
    event.preventDefault();
    window.toast(`❌ ${TOO_LONG}`, 'rd');
  });
}
