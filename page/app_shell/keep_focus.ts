import { byId } from '../base/dom';
import type { Feature } from '../base/feature';

/** A switch can hide what had the focus. The keyboard then goes on at the top of the new page, and scrolls it. */
function follow(): void {
  if (document.activeElement && !document.activeElement.checkVisibility())
    byId('sections')?.focus({ preventScroll: true });
}

export const keepFocus: Feature = {
  tag: 'focus',
  ready() {
    window.showPage.after('focus', follow);
    window.go.after('focus', follow);
  },
};
