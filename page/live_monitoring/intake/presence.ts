/** Which engines ran on which charts, and when. */
import type { LiveEvent, LiveState, Presence } from '../state';

const MAX_TIMES = 400;

export interface ChartChange {
  name: string;
  symbol: string;
  timeframe: string;
  change: 'loaded successfully' | 'removed';
}

/** "expert DHL(1) (US30.cash,M5) removed" */
export const readChartChange = (message: string): ChartChange | undefined =>
  /^expert (?<name>.+) \((?<symbol>[^(),]+),(?<timeframe>\w+)\) (?<change>loaded successfully|removed)/i.exec(message)
    ?.groups as ChartChange | undefined;

function presenceOf({ active }: LiveState, { terminalId }: LiveEvent, name: string, chart: string): Presence {
  const engines = active.get(terminalId) ?? new Map<string, Presence>();
  active.set(terminalId, engines);
  const key = `${name} (${chart})`;
  const presence = engines.get(key) ?? { name, chart, times: [], removed: 0 };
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

export function noteRemoval(live: LiveState, event: LiveEvent, name: string, chart: string): void {
  const presence = presenceOf(live, event, name, chart);
  presence.removed = Math.max(presence.removed, event.t ?? 0);
}

/** A terminal that closes takes its engines from their charts before it says so: no hand did. */
export function noteExit({ active }: LiveState, { terminalId, t = 0 }: LiveEvent): void {
  for (const presence of active.get(terminalId)?.values() ?? [])
    if (presence.removed <= t && t - presence.removed <= 60_000) presence.removed = 0;
}
