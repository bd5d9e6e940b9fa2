import { anlFinalizeLoad } from '../../report_analysis/finalise';
import { SA } from '../../report_analysis/state';
import type { Trade } from '../../report_analysis/types';
import type { BacktestRun } from '../run_types';
import { analysisOf } from './analysis';
import { warningsOf } from './warnings';

/** What the Analyser was given last. Slots copy the list, but not the trades. */
let given: { run: BacktestRun; first?: Trade } | undefined;

/** Whether the Analyser shows this run. */
export const isOnDisplay = (run: BacktestRun): boolean => given?.run === run && SA.trades[0] === given.first;

/** Begun with a run: whether the user has loaded something else into the Analyser since. */
export function watchLoads(): () => boolean {
  const { trades, mqlSource } = SA;
  return () => (SA.loaded && SA.trades !== trades) || (SA.mqlSource !== '' && SA.mqlSource !== mqlSource);
}

/** Fills every page of the Analyser with a backtest that has trades. `opens`: it also opens the Overview. */
export function handOver(run: BacktestRun, opens: boolean): void {
  const analysis = analysisOf(run);
  given = { run, first: analysis.trades[0] };
  Object.assign(SA, analysis, { mql: {}, source: 'lab', _parseWarnings: warningsOf(run) });
  anlFinalizeLoad(`ZoRidoro ${run.engine} · ${run.data_file || 'run'}`, opens);
}
