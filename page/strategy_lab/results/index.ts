/** What a run shows while it is on and once it has a result. */
import { byId } from '../../base/dom';
import type { LabRun } from '../run_types';
import { PYE } from '../state';
import { showStatus } from '../status';

/** Shows the progress bar at its start, or hides it. */
export function showProgress(on: boolean): void {
  const block = byId('pyeProg');
  if (block) block.hidden = !on;
  if (!on) return;
  PYE.cancel = false;
  reportProgress(0, 1, 'Starting…');
}

/** The engine calls this between bars. The answer `false` asks it to stop. */
export function reportProgress(done: number, total: number, label: string): boolean {
  byId('pyeProgPhase')!.textContent = label || 'Working…';
  byId('pyeProgPct')!.textContent = `${total > 0 ? Math.min(100, Math.round((done / total) * 100)) : 0}%`;
  return !PYE.cancel;
}

/**
 * Shows a run that has a result, whole or stopped half-way; it already stands in `PYE_LAST`. The last status line is
 * this function's. A failed run never comes here: the result before it stays.
 */
export function showRun(run: LabRun): void {
  byId('pyeOut')!.hidden = false;
  byId('pyeJson')!.textContent = JSON.stringify(run.result, null, 1);
  showStatus(run.result.aborted ? 'Stopped.' : 'Complete.');
}

/** While the page loads: clicks, hooks and names on `window`. */
export function startResults(): void {}
