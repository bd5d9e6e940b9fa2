import type { Feature } from './feature';

/** Two habits of browsers that would cost a user data. */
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
  },
};
