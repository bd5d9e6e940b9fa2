/** Milliseconds of work after which the page may paint and answer. */
const SLICE = 25;

let since = 0;

const isDue = (): boolean => performance.now() - since >= SLICE;

/**
 * To be awaited between the pieces of long work; `tell` shows how far it is when there is time for it.
 * `scheduler.yield` would hold paints back for up to 150 ms.
 */
export async function giveWay(tell?: () => void): Promise<void> {
  if (!isDue()) return;
  tell?.();
  await scheduler.postTask(() => {}, { priority: 'user-visible' });
  since = performance.now();
}

/** Long work that yields wherever it can be interrupted. */
export type Steps<T = void> = Generator<void, T>;

/** For those who wait for the result and have no page to keep awake. */
export function atOnce<T>(work: Steps<T>): T {
  let step = work.next();
  while (!step.done) step = work.next();
  return step.value;
}

/** Does the work in slices; between them it awaits `rest`, which can also put an end to it. */
export async function inSlices<T>(work: Steps<T>, rest: () => Promise<void> = giveWay): Promise<T> {
  let step = work.next();
  while (!step.done) {
    if (isDue()) await rest();
    step = work.next();
  }
  return step.value;
}
