/** Where the reader of the timeline is. */
import { all, byId } from '../../base/dom';

const timeline = (): HTMLElement => byId('ilg-live-tl')!;

/** How far below the timeline's head a row begins. */
function depthOf(row: Element): number {
  const head = timeline().querySelector('thead')!;
  return row.getBoundingClientRect().top - head.getBoundingClientRect().bottom;
}

export function scrollToRow(row: Element, depth = 0): void {
  const goThere = (): void => timeline().scrollBy(0, depthOf(row) - depth);
  goThere();
  // Rows have their true heights only where they are seen.
  requestAnimationFrame(goThere);
}

/** Draws the same lines anew, between other dates: the line that was read stays where it was. */
export function keepPlace(draw: () => void): void {
  const lines = (): HTMLElement[] => all('tbody > :not(.live-day, [hidden])', timeline());
  const before = lines();
  const at = before.findIndex((line) => depthOf(line) >= 0);
  const depth = at < 0 ? 0 : depthOf(before[at]!);
  draw();
  const line = lines()[at];
  if (line) scrollToRow(line, depth);
}
