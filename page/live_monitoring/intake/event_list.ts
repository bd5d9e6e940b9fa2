import type { LiveEvent, LiveState } from '../state';
import { clockNow, localTime } from '../times';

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

/** A day that the trader asks for is news, also where its lines are known already. */
export function bringUp({ events }: LiveState, terminalId: string, day: string): void {
  const loaded = clockNow();
  for (const event of events) if (event.terminalId === terminalId && event.day === day) event.loaded = loaded;
}

/**
 * The latest events that are wanted, the newest first. One is as old as it says, not as when it came: at the start of
 * watching, the logs come one after the other. A day that was loaded by hand is news as a whole.
 */
export function latest(live: LiveState, isWanted: (event: LiveEvent) => boolean, count: number): LiveEvent[] {
  const time = (event: LiveEvent): number => localTime(live, event.terminalId, event) ?? 0;
  const news = (event: LiveEvent): number => event.loaded ?? time(event);
  const { events } = live;
  // Nearly in order already, which makes it quick.
  events.sort((a, b) => news(a) - news(b) || a.number - b.number);
  const found: LiveEvent[] = [];
  for (let at = events.length - 1; at >= 0 && found.length < count; at--)
    if (isWanted(events[at]!)) found.push(events[at]!);
  return found.sort((a, b) => time(b) - time(a));
}
