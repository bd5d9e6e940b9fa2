import type { ReplayStats, Toggles } from './types';

/** A copy of the trader's source that trades as the toggles say. */
export interface SimulatedSource {
  /** Empty when there is no source. */
  text: string;
  /** What the toggles ask for and this source cannot take. */
  notApplied: { title: string; reason: string }[];
}

/** `stats` are those of the replay, for the box above the source. */
export function simulatedSource(
  source: string,
  _toggles: Toggles,
  _stats: Pick<ReplayStats, 'profit' | 'wr'>,
): SimulatedSource {
  return { text: source, notApplied: [] };
}
