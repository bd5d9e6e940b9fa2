import { several } from '../../base/format';
import { anlFinalizeLoad } from '../../report_analysis/finalise';
import { isLabRun } from '../../report_analysis/lab_run';
import { keepBeside } from '../../report_analysis/slots';
import { noSource, SA } from '../../report_analysis/state';
import type { Trade } from '../../report_analysis/types';
import type { BacktestRun, LabRun } from '../run_types';
import { analysisOf } from './analysis';
import { NOTHING_HELD } from './markup';
import { warningsOf } from './warnings';

/** What the Analyser was given last. Slots copy the list, but not the trades. */
let given: { run: BacktestRun; first?: Trade } | undefined;

/** Who clears the slots empties the analysis, too. */
const isHolding = (): boolean => SA.loaded && SA.slots.length > 0;

/** What the user has brought into the Analyser during a run. */
export interface Opened {
  /** Or another comparison slot. */
  report: boolean;
  source: boolean;
}

/** Begun with a run. */
export function watchLoads(): () => Opened {
  const { trades, mqlSource } = SA;
  return () => ({
    report: isHolding() && SA.trades !== trades,
    source: SA.mqlSource !== '' && SA.mqlSource !== mqlSource,
  });
}

/** Whether that is a report, or the source of one: a run that nobody waits for does not take its place. */
export const isReport = ({ report, source }: Opened): boolean =>
  report || (source && isHolding() && !isLabRun(SA.settings));

const nameOf = ({ engine, data_file }: LabRun): string => `ZoRidoro ${engine} · ${data_file || 'run'}`;

function give(run: BacktestRun) {
  const analysis = analysisOf(run);
  given = { run, first: analysis.trades[0] };
  return { ...analysis, _parseWarnings: warningsOf(run) };
}

/** What had to leave the comparison for a run, as the end of a sentence. */
function placeTaken(run: BacktestRun, hand: () => void): string {
  const before = [...SA.slots];
  hand();
  const gone = before.find((slot) => !SA.slots.includes(slot) && slot.name !== nameOf(run));
  return gone ? ` in place of ${gone.name}` : '';
}

/**
 * Fills every page of the Analyser with a backtest that has trades. `opens`: it also opens the Overview. A source that
 * came alone stays: no slot has it.
 */
export function handOver(run: BacktestRun, opens: boolean, opened: Opened): string {
  const keepsSource = !isHolding() || (opened.source && !opened.report);
  Object.assign(SA, give(run), { source: 'lab' });
  return placeTaken(run, () => anlFinalizeLoad(nameOf(run), opens, keepsSource));
}

/** Leaves the pages alone. Tells where the run is. */
export function handToSlot(run: BacktestRun): string {
  let slot = 0;
  const place = placeTaken(run, () => {
    slot = keepBeside(nameOf(run), { ...give(run), ...noSource() });
  });
  return `slot ${slot} of Multi-Backtest${place}`;
}

const isOnDisplay = (run: unknown): boolean => given?.run === run && SA.trades[0] === given?.first;

const KINDS = { snapshot: 'snapshot', backtest: 'backtest', optimise: 'ranking' };

/** What the buttons of the Overview save, which need not be what it shows. */
export function whatIsSaved(run: LabRun): string {
  const shown = `${isLabRun(SA.settings) ? 'an earlier run' : 'another test'}, ${SA._loadedFileName}`;
  const remark = isHolding() && !isOnDisplay(run) ? ` The Overview shows ${shown}.` : '';
  return `the Strategy Lab’s last ${KINDS[run.mode]}, ${nameOf(run)}.${remark}`;
}

/** What the Analyser's tests are about, after the word "Robustness" above the result of `last`. */
export function whatIsTested(last: unknown): string {
  if (!isHolding()) return NOTHING_HELD;
  const trades = `of ${several(SA.trades.length, 'trade')} of`;
  if (!isLabRun(SA.settings)) return `${trades} ${SA._loadedFileName}`;
  return isOnDisplay(last) ? 'of the run below' : `${trades} an earlier run, ${SA._loadedFileName}`;
}
