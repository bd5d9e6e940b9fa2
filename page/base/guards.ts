import type { Feature } from './feature';

/** Its entry in a list, its page, the sidebar, or the dialog. */
const placeOf = ({ target }: Event): Element | null => (target as Element).closest('article, .ps, .sidebar, body > *');

/** Habits of browsers, and of users, that would cost data or lead astray. */
export const guards: Feature = {
  tag: 'guards',
  load() {
    // Over a focused number field the wheel changes the value: a risk of 0.75 becomes 0.70 by scrolling on.
    const release = (event: Event) => {
      const field = document.activeElement;
      if (field instanceof HTMLInputElement && field.type === 'number' && field === event.target) field.blur();
    };
    document.addEventListener('wheel', release, { capture: true, passive: true });
    // A file dropped beside its zone would replace the page.
    const refuse = (event: DragEvent) => {
      if (event.dataTransfer?.types.includes('Files')) event.preventDefault();
    };
    document.addEventListener('dragover', refuse);
    document.addEventListener('drop', refuse);
    // Many double-click buttons. The second click meets what the first has opened, and would close it at once, or the
    // next entry where the first has put one away. Who clicks on and on means those entries, too.
    let place: Element | null = null;
    const heedFirst = (event: MouseEvent) => {
      const here = placeOf(event);
      if (event.detail === 1) place = here;
      const isNextMeant = event.detail > 2 && here?.matches('article') && !place?.isConnected;
      if (event.detail < 2 || here === place || isNextMeant) return;
      event.preventDefault();
      event.stopPropagation();
    };
    for (const type of ['mousedown', 'click'] as const) document.addEventListener(type, heedFirst, { capture: true });
  },
};
