import { followAnalysis } from '../../report_analysis/state';
import { forgetReplay } from '../state';

/** Fills the toggles' fields from the report and replays it. */
export function simInit(): void {}

export function startSimulator(): void {
  followAnalysis('impact simulator', { loaded: forgetReplay, switched: forgetReplay, clear: forgetReplay });
}
