import type { BuildRecord } from './records';
import type { RunningChart } from './scan';
import { lastStarted, type StartLog } from './starts';

/**
 * The chart with the copy that runs on it. The terminal saves a chart only when it closes: until then the file names
 * the copy that an update has replaced, and the newer one has the inputs of its template. But a copy that has started
 * after its update runs again: the trader went back to it, or the terminal did after a power cut.
 */
export async function withRunningCopy(
  chart: RunningChart,
  { current = '', copies = {}, history = [] }: BuildRecord,
  starts: StartLog,
): Promise<RunningChart> {
  const copy = copies[current];
  const update = history.findLast(({ to }) => to === current);
  const wasReplaced = chart.name !== current && history.some(({ from }) => from === chart.name);
  if (!copy || !update || !wasReplaced) return chart;
  const { at, savedAt, experts } = update;
  if (savedAt === undefined ? chart.savedAt > at : chart.savedAt !== savedAt) return chart;
  const since = await starts(chart.term, 'experts', experts ?? at);
  if (lastStarted(since, current, chart.name) === 'older') return chart;
  return { ...chart, name: current, inputs: copy.inputs ?? chart.inputs };
}
