import { closeTopCover } from './cover';
import { closeTopLayer } from './dialog';
import type { Feature } from './feature';

/** Escape closes what lies on top, and only that. */
export const escapes: Feature = {
  tag: 'escape',
  load() {
    document.addEventListener('keydown', (event) => {
      if (event.key !== 'Escape' || event.defaultPrevented) return;
      if (!closeTopLayer()) closeTopCover(event.target as Element);
    });
  },
};
