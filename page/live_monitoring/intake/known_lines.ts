import type { LiveEvent, LiveState } from '../state';

const KEPT_DAYS = 7;

/** Weeks of lines would fill the memory. A day that is forgotten leaves no counts either: it may be loaded again. */
function forgetOldDays({ seen, counters }: LiveState, log: string, terminalId: string): void {
  const days = [...seen.keys()].filter((key) => key.startsWith(log)).sort();
  for (const key of days.slice(0, -KEPT_DAYS)) {
    seen.delete(key);
    for (const [name, counter] of counters)
      if (counter.terminalId === terminalId && counter.day === key.slice(log.length)) counters.delete(name);
  }
}

/**
 * Every start of watching sends the last lines again, and one that was forgotten would alert, count and trade twice.
 * Day logs carry no date, so each day has its own set.
 */
export function isNew(live: LiveState, { terminalId, kind, day, raw, history }: LiveEvent): boolean {
  const log = `${terminalId}|${kind}|`;
  let lines = live.seen.get(log + day);
  if (!lines) {
    lines = new Set();
    live.seen.set(log + day, lines);
    if (!history) forgetOldDays(live, log, terminalId);
  }
  const before = lines.size;
  return lines.add(raw).size > before;
}
