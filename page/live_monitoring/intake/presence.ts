/** Which engines ran on which charts, and when. */
import type { LiveEvent, LiveState, Presence, Runs } from '../state';

const MAX_TIMES = 400;

export function runsOf({ runs }: LiveState, terminalId: string): Runs {
  const known = runs.get(terminalId) ?? { starts: [], exits: [], engines: new Map() };
  runs.set(terminalId, known);
  return known;
}

function presenceOf(live: LiveState, { terminalId }: LiveEvent, name: string, chart: string): Presence {
  const { engines } = runsOf(live, terminalId);
  const key = `${name} (${chart})`;
  const presence = engines.get(key) ?? { name, chart, times: [], removals: [] };
  engines.set(key, presence);
  return presence;
}

export function noteRunning(live: LiveState, event: LiveEvent, name: string, chart: string): void {
  const { t } = event;
  if (t === undefined) return;
  const { times } = presenceOf(live, event, name, chart);
  // Loaded lines can be older than those before them.
  const at = times.findLastIndex((time) => time <= t) + 1;
  times.splice(at, 0, t);
  if (times.length > MAX_TIMES) times.shift();
}

export const noteRemoval = (live: LiveState, event: LiveEvent, name: string, chart: string): unknown =>
  presenceOf(live, event, name, chart).removals.push(event.t ?? 0);
