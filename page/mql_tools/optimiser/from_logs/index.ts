/** What the engines' own decision logs say about the source that the optimiser works on. */
import type { SignalLogs } from '../../../live_monitoring/log_files/decision_logs/dataset';
import { SA } from '../../../report_analysis/state';
import type { PatchRecord } from '../../source/changes/patch_record';
import type { SourceView } from '../../source/reading/view';
import { proposeGates } from './gates';
import { proposeHours } from './hours';
import { mergeProposals } from './merge';
import { proposeRegimes } from './regimes';
import { judgeSignals } from './signals';
import { proposeThreshold } from './threshold';

const PROPOSE = [proposeThreshold, proposeGates, proposeHours, proposeRegimes];

/**
 * Whether the logs belong to the report on display: they may still be of an earlier one. Only the first trades are
 * compared, since a slot keeps the same trades in another list.
 */
const areOfThisReport = ({ trades }: SignalLogs): boolean => !trades || trades[0] === SA.trades[0];

function proposeFromLogs(source: SourceView): PatchRecord[] {
  const { data } = window.ILogs;
  if (!data?.signalOutcomes.length || !areOfThisReport(window.ILogs)) return [];
  const signals = judgeSignals(data);
  return PROPOSE.flatMap((propose) => {
    try {
      return propose(signals, source);
    } catch (error) {
      console.warn(`[optimiser] ${propose.name} failed:`, error);
      return [];
    }
  });
}

/** The plan made from the report, with what the loaded logs add to it. */
export function addLogProposals(plan: readonly PatchRecord[], source: SourceView): PatchRecord[] {
  const proposals = proposeFromLogs(source);
  const changes = mergeProposals(plan, proposals);
  const kept = changes.length - plan.length;
  const merged = proposals.length - kept;
  if (proposals.length)
    console.info(`[optimiser] from the logs: ${proposals.length} proposed, ${merged} merged, ${kept} kept`);
  return changes;
}
