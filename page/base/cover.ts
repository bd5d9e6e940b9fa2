import { byId } from './dom';

/**
 * Shows or hides what covers all below the top bar: the Manual, Zud Or, Run 24/7. Its button up there is lit meanwhile.
 * The top bar stays in use, so a cover is no layer of dialog.ts; the styles take what lies below out of reach.
 */
export function showCover(id: string, buttonId: string, open: boolean): void {
  const [cover, button] = [byId(id)!, byId(buttonId)!];
  if (!open && cover.contains(document.activeElement)) button.focus();
  cover.hidden = !open;
  button.classList.toggle('help-active', open);
}
