import { byId } from '../base/dom';
import { PYE } from './state';

/** What Python does now, or did last. */
let work = Promise.resolve();

/** Starts of Python and runs come one at a time: what is asked for meanwhile falls away. */
export async function unlessBusy(task: () => Promise<void>): Promise<void> {
  if (PYE.busy) return;
  PYE.busy = true;
  showWhatCanStart();
  work = task().finally(() => {
    PYE.busy = false;
    showWhatCanStart();
  });
  await work;
}

function showWhatCanStart(): void {
  byId<HTMLButtonElement>('pyeInitBtn')!.disabled = PYE.busy || Boolean(PYE.runtime);
}

/** Until Python is free. Several may wait for that, and the first of them goes on. */
export async function idle(): Promise<void> {
  while (PYE.busy) await Promise.allSettled([work]);
}
