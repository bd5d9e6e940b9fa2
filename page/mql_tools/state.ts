/** The source that every tool works on, who follows it, and what the optimiser makes of it. */
import { SA } from '../report_analysis/state';
import type { PatchRecord } from './source/changes/patch_record';

/** Whether the trader confirmed the source of the report on display. Nothing is written from another one. */
export const isConfirmed = (): boolean => SA.mqlConfirmed && SA.mqlSource.length > 20;

const followers: (() => void)[] = [];

/** `run` works out anew what depends on `originalCode` of `OPT`. `followAnalysis` tells of other reports and slots. */
export const followSource = (run: () => void): void => void followers.push(run);

export function tellSourceFollowers(): void {
  for (const run of followers) run();
}

export const DEFAULT_FILE_NAME = 'strategy_optimised.mq5';

/** Assigned field by field; the record itself is never replaced. */
export const OPT = {
  /** The source that the optimiser patches; empty when there is none. */
  originalCode: '',
  /** The name under which the optimised source is saved. */
  filename: DEFAULT_FILE_NAME,
  /** The plan, in the order in which its changes are applied. */
  changes: [] as PatchRecord[],
  /** What Generate wrote last. */
  _generatedCode: '',
};
