import { replayStats } from './replay';
import type { ReplayedTrade, ReplayStats } from './types';

const nothingReplayed = () => ({
  /** The trades that the toggles leave in, in the order of their entries. */
  lastFiltered: [] as ReplayedTrade[],
  /** Of all trades, untouched. */
  originalStats: null as ReplayStats | null,
  /** Of those that the toggles leave in. */
  statsLeft: replayStats([], 0),
  /** The preset and the source that were written last. */
  generatedMQL: '',
  patchedSource: '',
  /** The settings of the toggles that both follow. */
  writtenWith: '',
});

/** The impact simulator. Assigned field by field; the record itself is never replaced. */
export const SIM = nothingReplayed();

export const forgetReplay = (): void => void Object.assign(SIM, nothingReplayed());
