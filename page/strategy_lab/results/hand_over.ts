import { anlFinalizeLoad } from '../../report_analysis/finalise';
import { SA } from '../../report_analysis/state';
import type { BacktestRun } from '../run_types';
import { analysisOf } from './analysis';
import { warningsOf } from './warnings';

/** Fills every page of the Analyser with a backtest that has trades. `opens`: it also opens the Overview. */
export function handOver(run: BacktestRun, opens: boolean): void {
  Object.assign(SA, analysisOf(run), { mql: {}, source: 'lab', _parseWarnings: warningsOf(run) });
  anlFinalizeLoad(`ZoRidoro ${run.engine} · ${run.data_file || 'run'}`, opens);
}
