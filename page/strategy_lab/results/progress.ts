/** The progress bar of a run, and its Stop button. */
import { byId } from '../../base/dom';
import { PYE } from '../state';

/** The name of a long combination is cut off. */
const say = (text: string): void => void Object.assign(byId('pyeProgPhase')!, { textContent: text, title: text });

const block = () => byId('pyeProg')!;

/** While such a run is on, the run buttons do not rest: another run may take its place. */
export const letGiveWay = (can: boolean): void => void block().classList.toggle('gives-way', can);
export const givesWay = (): boolean => !block().hidden && block().classList.contains('gives-way');

/** Shows the progress bar at its start, or hides it. */
export function showProgress(on: boolean): void {
  block().hidden = !on;
  if (!on) return;
  PYE.cancel = false;
  byId<HTMLButtonElement>('pyeStopBtn')!.disabled = false;
  reportProgress(0, 1, 'Starting…');
}

/** The engine calls this between bars. The answer `false` asks it to stop. */
export function reportProgress(done: number, total: number, label: string): boolean {
  const percent = total > 0 ? Math.min(100, Math.round((done / total) * 100)) : 0;
  byId<HTMLProgressElement>('pyeProgBar')!.value = percent;
  byId('pyeProgPct')!.textContent = `${percent}%`;
  say(label || 'Working…');
  return !PYE.cancel;
}

export function stopRun(): void {
  PYE.cancel = true;
  byId<HTMLButtonElement>('pyeStopBtn')!.disabled = true;
  say('Stopping…');
}
