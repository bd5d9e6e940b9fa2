/** Which engines ran on which charts, and when. */
import { buildRoot } from '../../../bridge/log_lines';
import type { LiveEvent, LiveState, Presence, Reading, Runs } from '../state';
import { readingOf } from './readings';

const MAX_TIMES = 400;

export function runsOf({ runs }: LiveState, terminalId: string): Runs {
  const known = runs.get(terminalId) ?? { starts: [], exits: [], engines: new Map() };
  runs.set(terminalId, known);
  return known;
}

/** Copies of one build take each other's place on a chart, so they count as one engine. */
function presenceOf(live: LiveState, { terminalId }: LiveEvent, name: string, chart: string): Presence {
  const { engines } = runsOf(live, terminalId);
  const key = `${buildRoot(name)} (${chart})`;
  const presence = engines.get(key) ?? { name, chart, times: [], removals: [] };
  engines.set(key, presence);
  return presence;
}

export function noteRunning(live: LiveState, event: LiveEvent, name: string, chart: string): void {
  const { t } = event;
  if (t === undefined) return;
  const presence = presenceOf(live, event, name, chart);
  const { times } = presence;
  // Loaded lines can be older than those before them.
  const at = times.findLastIndex((time) => time <= t) + 1;
  if (at === times.length) presence.name = name;
  times.splice(at, 0, t);
  if (times.length > MAX_TIMES) times.shift();
}

export const noteRemoval = (live: LiveState, event: LiveEvent, name: string, chart: string): unknown =>
  presenceOf(live, event, name, chart).removals.push(event.t ?? 0);

const MINUTE = 60_000;

/**
 * The Journal is read as it is written: where its times fall, the computer's clock was set back. What ran until then
 * moves along, so that it stays before what runs now.
 */
export function followClock(live: LiveState, reading: Reading, { kind, terminalId, history, t }: LiveEvent): void {
  if (kind !== 'journal' || history || t === undefined) return;
  const isBack = reading.journal - t > MINUTE;
  reading.journal = t;
  if (!isBack) return;
  const back = reading.latest - t + 1000;
  reading.latest = t;
  for (const { restart } of [true, false].map((past) => readingOf(live, terminalId, past)))
    if (restart) Object.assign(restart, { starts: restart.starts.map((start) => start - back), t: restart.t - back });
  const { starts, exits, engines } = runsOf(live, terminalId);
  for (const times of [starts, exits, ...[...engines.values()].flatMap(({ times, removals }) => [times, removals])])
    for (const [at, time] of times.entries()) times[at] = time - back;
}
