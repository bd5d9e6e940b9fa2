import { several } from '../../base/format';
import { anlFinalizeLoad } from '../../report_analysis/finalise';
import { isLabRun } from '../../report_analysis/lab_run';
import { keepBeside } from '../../report_analysis/slots';
import { noSource, SA } from '../../report_analysis/state';
import type { Trade } from '../../report_analysis/types';
import type { BacktestRun } from '../run_types';
import { analysisOf } from './analysis';
import { NOTHING_HELD } from './markup';
import { warningsOf } from './warnings';

/** What the Analyser was given last. Slots copy the list, but not the trades. */
let given: { run: BacktestRun; first?: Trade } | undefined;

/** Begun with a run: whether the user has loaded something else into the Analyser since. */
export function watchLoads(): () => boolean {
  const { trades, mqlSource } = SA;
  return () => (SA.loaded && SA.trades !== trades) || (SA.mqlSource !== '' && SA.mqlSource !== mqlSource);
}

const nameOf = ({ engine, data_file }: BacktestRun): string => `ZoRidoro ${engine} · ${data_file || 'run'}`;

function give(run: BacktestRun) {
  const analysis = analysisOf(run);
  given = { run, first: analysis.trades[0] };
  return { ...analysis, _parseWarnings: warningsOf(run) };
}

/** Fills every page of the Analyser with a backtest that has trades. `opens`: it also opens the Overview. */
export function handOver(run: BacktestRun, opens: boolean): void {
  Object.assign(SA, give(run), { mql: {}, source: 'lab' });
  anlFinalizeLoad(nameOf(run), opens);
}

/** Leaves the pages alone. The number of the comparison slot that has the run, if one was free. */
export const handToSlot = (run: BacktestRun): number | undefined =>
  keepBeside(nameOf(run), { ...give(run), ...noSource() });

/** What the Analyser's tests are about, after the word "Robustness" above the result of `last`. */
export function whatIsTested(last: unknown): string {
  // Who clears the slots empties the analysis, too.
  if (!SA.loaded || !SA.summary.symbol) return NOTHING_HELD;
  const trades = `of ${several(SA.trades.length, 'trade')} of`;
  if (!isLabRun(SA.settings)) return `${trades} ${SA._loadedFileName}`;
  return given?.run === last && SA.trades[0] === given?.first
    ? 'of the run below'
    : `${trades} an earlier run, ${SA._loadedFileName}`;
}
