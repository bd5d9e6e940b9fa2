/** Virus scanners and indexers look at a new file for some 30 ms. */
const PAUSE = 20;
const PAUSES = 50;

/** What was refused for so long is mostly refused for good: for a while, it holds the window up no second time. */
const PAUSES_AGAIN = 5;
const WHILE = 60_000;
const refusedAt = new Map<string, number>();

/** Windows refuses in these words, too, what it may do a moment later; elsewhere they are for good. */
const isHeld = ({ code = '' }: NodeJS.ErrnoException): boolean =>
  code === 'EBUSY' || (process.platform === 'win32' && ['EPERM', 'EACCES'].includes(code));

const sleeper = new Int32Array(new SharedArrayBuffer(4));

/**
 * Carries out steps with files. While another program holds one, the step is tried again, for a second in all that are
 * carried out by the same patience.
 */
export function newPatience() {
  let left = PAUSES;
  return <T>(step: () => T): T => {
    for (;;)
      try {
        return step();
      } catch (error) {
        if (!isHeld(error as Error)) throw error;
        const { path = '' } = error as NodeJS.ErrnoException;
        const now = performance.now();
        if (now - (refusedAt.get(path) ?? -WHILE) < WHILE) left = Math.min(left, PAUSES_AGAIN);
        if (left-- <= 0) {
          refusedAt.set(path, now);
          throw error;
        }
        Atomics.wait(sleeper, 0, 0, PAUSE);
      }
  };
}

export type Patience = ReturnType<typeof newPatience>;

export const patiently = <T>(step: () => T): T => newPatience()(step);
