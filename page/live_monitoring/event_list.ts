import type { LiveEvent, LiveState } from './state';
import { localTime } from './times';

const MAX_EVENTS = 20_000;

export function addEvent(live: LiveState, event: LiveEvent): void {
  event.number = ++live.taken;
  live.events.push(event);
}

/** Over the limit, evaluations and mere chatter make room for what happened. The oldest go first. */
export function trimEvents(live: LiveState): void {
  for (const least of ['SIGNAL', 'TERMINAL']) {
    let over = live.events.length - MAX_EVENTS;
    if (over <= 0) return;
    live.events = live.events.filter(({ type }) => type !== least || over-- <= 0);
  }
  live.events = live.events.slice(-MAX_EVENTS);
}

/**
 * The latest events, the newest first. One is as old as it says, not as when it came: at the start of watching, the logs
 * come one after the other. A day that was loaded by hand is news as a whole.
 */
export function latest(live: LiveState, events: readonly LiveEvent[], count: number): LiveEvent[] {
  const time = (event: LiveEvent): number => localTime(live, event.terminalId, event) ?? 0;
  const sorted = (list: readonly LiveEvent[], key: (event: LiveEvent) => number): LiveEvent[] =>
    list
      .map((event) => [key(event), event] as const)
      .sort(([a, first], [b, second]) => b - a || second.number - first.number)
      .map(([, event]) => event);
  return sorted(sorted(events, (event) => event.loaded ?? time(event)).slice(0, count), time);
}
