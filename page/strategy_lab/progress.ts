/** The progress bar of a run, and its Stop button. */
import { byId } from '../base/dom';
import { PYE } from './state';

/** The name of a long combination is cut off. */
const say = (text: string): void => void Object.assign(byId('pyeProgPhase')!, { textContent: text, title: text });

const block = () => byId('pyeProg')!;

/** While such a run is on, the run buttons do not rest: another run may take its place, also before its bar shows. */
export const letGiveWay = (can: boolean): void => void block().classList.toggle('gives-way', can);
export const givesWay = (): boolean => PYE.busy && block().classList.contains('gives-way');

/** Shows the progress bar at its start, or hides it. */
export function showProgress(on: boolean): void {
  block().hidden = !on;
  if (!on) return;
  byId<HTMLButtonElement>('pyeStopBtn')!.disabled = false;
  reportProgress(0, 1, 'Starting…');
}

/** Before anything can be counted the bar only shows that work goes on. */
export function reportProgress(done: number, total: number, label: string): void {
  const bar = byId<HTMLProgressElement>('pyeProgBar')!;
  const percent = total > 0 ? Math.min(100, Math.round((done / total) * 100)) : 0;
  if (done > 0) bar.value = percent;
  else bar.removeAttribute('value');
  byId('pyeProgPct')!.textContent = done > 0 ? `${percent}%` : '';
  say(label || 'Working…');
}

export function stopRun(): void {
  PYE.runtime?.stop();
  byId<HTMLButtonElement>('pyeStopBtn')!.disabled = true;
  say('Stopping…');
}
