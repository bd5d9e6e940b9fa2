import { replayStats } from './replay';
import type { ReplayedTrade, ReplayStats } from './types';

const nothingReplayed = () => ({
  /** The trades that the toggles leave in, in the order of their entries. */
  lastFiltered: [] as ReplayedTrade[],
  /** The figures of all trades, as they were. */
  originalStats: null as ReplayStats | null,
  /** The figures of the trades that the toggles leave in. */
  statsLeft: replayStats([], 0),
  /** The preset and the source that were written last. */
  generatedMQL: '',
  patchedSource: '',
  /** The settings of the toggles when the preset and the source were written. */
  writtenWith: '',
});

/** The impact simulator. Assigned field by field; the record itself is never replaced. */
export const SIM = nothingReplayed();

export const forgetReplay = (): void => void Object.assign(SIM, nothingReplayed());
