import type { BuildRecord } from './records';
import type { RunningChart } from './terminal/scan';
import { type StartLog, terminalStart } from './terminal/starts';

/**
 * The chart with the copy that runs on it. A terminal loads its charts from their files when it starts and saves them
 * when it closes. In between a file can name the copy that an update has replaced, and the newer one has the inputs of
 * its template.
 */
export async function withRunningCopy(
  chart: RunningChart,
  { current = '', copies, history }: BuildRecord,
  starts: StartLog,
): Promise<RunningChart> {
  const copy = copies[current];
  const update = history.findLast(({ to }) => to === current);
  const wasReplaced = chart.name !== current && history.some(({ from }) => from === chart.name);
  if (!copy || !update || !wasReplaced) return chart;
  const { at, savedAt } = update;
  const isSaved = savedAt === undefined ? chart.savedAt > at : chart.savedAt !== savedAt;
  if (isSaved || (await terminalStart(starts, chart.term, update))) return chart;
  return { ...chart, uid: chart.ownUid, name: current, release: copy.release, inputs: copy.inputs ?? chart.inputs };
}
