/** The one source that every tool works on, and who follows it. */
import { SA } from '../../report_analysis/state';

/** Whether the trader confirmed the source of the report on display. Nothing is written from another one. */
export const isConfirmed = (): boolean => SA.mqlConfirmed && SA.mqlSource.length > 20;

const followers: (() => void)[] = [];

/** `run` works out anew what depends on `originalCode` of `OPT`. `followAnalysis` tells of other reports and slots. */
export const followSource = (run: () => void): void => void followers.push(run);

export function tellSourceFollowers(): void {
  for (const run of followers) run();
}
