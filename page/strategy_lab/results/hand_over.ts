import { anlFinalizeLoad } from '../../report_analysis/finalise';
import { SA } from '../../report_analysis/state';
import type { Trade } from '../../report_analysis/types';
import type { BacktestRun } from '../run_types';
import { analysisOf } from './analysis';
import { warningsOf } from './warnings';

/** Slots copy the list, but not the trades. */
let first: Trade | undefined;

/** Whether the Analyser still shows the run that it was given last. */
export const isOnDisplay = (): boolean => SA.trades[0] === first;

/** Fills every page of the Analyser with a backtest that has trades. `opens`: it also opens the Overview. */
export function handOver(run: BacktestRun, opens: boolean): void {
  const analysis = analysisOf(run);
  first = analysis.trades[0];
  Object.assign(SA, analysis, { mql: {}, source: 'lab', _parseWarnings: warningsOf(run) });
  anlFinalizeLoad(`ZoRidoro ${run.engine} · ${run.data_file || 'run'}`, opens);
}
