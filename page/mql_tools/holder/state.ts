/** The one source that every tool works on, and who follows it. */
import { SA } from '../../report_analysis/state';
import { OPT } from '../optimiser/state';

/** Whether the trader confirmed the source of the report on display. Nothing is written from another one. */
export const isConfirmed = (): boolean => SA.mqlConfirmed && SA.mqlSource.length > 20;

const followers: (() => void)[] = [];

/** `run` works out anew what depends on `originalCode`. Other events come from `followAnalysis`. */
export const followSource = (run: () => void): void => void followers.push(run);

/** For the report on display. */
export function confirmSource(text: string): void {
  Object.assign(SA, { mqlSource: text, mqlConfirmed: true, source: 'upload' });
  workOn(text);
}

/** Gives the optimiser a source that is not confirmed yet. */
export function workOn(text: string): void {
  OPT.originalCode = text;
  for (const run of followers) run();
}

/** Nobody is told: what was worked out stays on display until a tool is opened anew. */
export function forgetSource(): void {
  Object.assign(SA, { mqlSource: '', mqlFileName: '', mqlConfirmed: false });
  OPT.originalCode = '';
}
