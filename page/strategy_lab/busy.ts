import { byId } from '../base/dom';
import { PYE } from './state';

/** Starts of Python and runs come one at a time: what is asked for meanwhile falls away. */
export async function unlessBusy(work: () => Promise<void>): Promise<void> {
  if (PYE.busy) return;
  PYE.busy = true;
  showWhatCanStart();
  try {
    await work();
  } finally {
    PYE.busy = false;
    showWhatCanStart();
  }
}

function showWhatCanStart(): void {
  byId<HTMLButtonElement>('pyeInitBtn')!.disabled = PYE.busy || Boolean(PYE.runtime);
}

const LONGEST_WAIT = 120_000;

/** Until Python is free, but not for ever. */
export async function idle(): Promise<void> {
  const since = Date.now();
  while (PYE.busy && Date.now() - since < LONGEST_WAIT) await new Promise((done) => setTimeout(done, 100));
}
