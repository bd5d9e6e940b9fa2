/** After a terminal restarted: are all engines back? */
import { buildRoot } from '../../../bridge/log_lines';
import { isEngine, runsOf } from '../intake/presence';
import { readingOf } from '../intake/readings';
import type { Closing, LiveEvent, LiveState, Presence, Reading, Runs } from '../state';
import { setForwardSince, steadyNow } from '../times';
import { open, tellNews } from './judge';

const MINUTE = 60_000;
/** The system can have been shut down on Friday evening, before a weekend with holidays. */
const LONGEST_PAUSE = 4 * 1440 * MINUTE;
/** So far the terminal's log must have run on, unless patience ends. */
const LOG_RUNS = 2 * MINUTE;
const PATIENCE = 2.5 * MINUTE;
/** At the start of watching the engines' logs come after the terminal's. */
const ALL_READ = 10_000;

export function noteRestart(live: LiveState, event: LiveEvent): void {
  const { terminalId, history, t } = event;
  if (t === undefined) return;
  const { starts, closings } = runsOf(live, terminalId);
  starts.push(t);
  const reading = readingOf(live, terminalId, history);
  const known = reading.restart;
  // The same start, told twice: the terminal has not closed in between. A clock that is set back moves earlier starts.
  const isSame = (start = 0): boolean => Math.abs(start - t) <= MINUTE;
  const isKnown =
    known &&
    isSame(known.t) &&
    isSame(known.event.t) &&
    !closings.some((closing) => closing.t > known.t && closing.t <= t);
  if (isKnown) return;
  // What an earlier start lacked may still be missing.
  reading.restart = { starts: [...(known && !known.checked ? known.starts : []), t], t, event };
}

/** When the terminal closed before that restart. A system that is shut down leaves it no time to say so. */
function closingBefore({ starts, closings }: Runs, restart: number): Closing | undefined {
  const [last] = closings.filter(({ t }) => t <= restart).sort((a, b) => b.t - a.t);
  // A start can be told twice.
  const hasRunSince = starts.some((time) => last && time >= last.t && time < restart - MINUTE);
  return hasRunSince ? undefined : last;
}

function ranUntil(restart: number, { times, removals }: Presence, runs: Runs): boolean {
  const closing = closingBefore(runs, restart);
  if (removals.some((removal) => closing?.removals.includes(removal))) return true;
  const last = times.findLast((time) => time < restart);
  if (last === undefined || restart - last > LONGEST_PAUSE) return false;
  const byHand = removals.filter((removal) => !runs.closings.some((other) => other.removals.includes(removal)));
  return !byHand.some((removal) => removal > last && removal < restart);
}

/** An engine on all timeframes of one symbol. */
function enginesOf(runs: Runs): Presence[][] {
  const alike = new Map<string, Presence[]>();
  for (const engine of runs.engines.values()) {
    if (!isEngine(runs, engine)) continue;
    const key = `${buildRoot(engine.name)} ${engine.chart.split(',')[0]}`;
    alike.set(key, [...(alike.get(key) ?? []), engine]);
  }
  return [...alike.values()];
}

/**
 * The charts on which an engine stood before a start. One that changes its timeframe takes its engine along, of which
 * the Journal tells nothing: it only tells from which charts a closing terminal took it, and where it was loaded.
 */
function chartsBefore(start: number, engine: Presence[], runs: Runs): Presence[] {
  const closing = closingBefore(runs, start);
  const removed = engine.filter(({ removals }) => removals.some((time) => closing?.removals.includes(time)));
  if (removed.length) return removed;

  const lastSign = ({ times, removals }: Presence): number =>
    Math.max(0, ...[...times, ...removals].filter((time) => time < start));
  const latest = engine.toSorted((a, b) => lastSign(b) - lastSign(a));
  const startBefore = Math.max(0, ...runs.starts.filter((time) => time < start - MINUTE));
  const countSince = (times: number[]): number => times.filter((time) => time >= startBefore && time < start).length;
  const loaded = latest.filter(({ loads }) => countSince(loads));
  if (loaded.length < 2) return latest.slice(0, 1);
  // It can have been removed under another timeframe than it was loaded.
  const gone = engine.reduce((sum, { removals }) => sum + countSince(removals), 0);
  const stood = engine.reduce((sum, { loads }) => sum + countSince(loads), 0) - gone;
  return loaded.slice(0, Math.max(0, stood));
}

/** The charts of an engine that it had until a start, and to which it has not come back. */
function missingSince(start: number, engine: Presence[], runs: Runs): Presence[] {
  const before = chartsBefore(start, engine, runs).filter((chart) => ranUntil(start, chart, runs));
  const back = engine.filter(({ times }) => times.some((time) => time >= start));
  const moved = back.filter((chart) => !before.includes(chart));
  return before.filter((chart) => !back.includes(chart)).slice(moved.length);
}

const missing = (runs: Runs, { starts }: NonNullable<Reading['restart']>): Presence[] =>
  starts.flatMap((start) => enginesOf(runs).flatMap((engine) => missingSince(start, engine, runs)));

function alertMissing(live: LiveState, event: LiveEvent, { name, chart }: Presence): void {
  const { terminalId, term, history, t = 0 } = event;
  const key = `missing:${name} (${chart})|${terminalId}`;
  // A loaded day has alerts of its own, of which nobody was notified.
  const known = live.alerts.find(
    (alert) => alert.key === key && alert.history === history && !alert.handled && !alert.over,
  );
  if (known) {
    // It is missing since an earlier start, and still after this one.
    Object.assign(known, { event, last: t });
    return;
  }
  open(live, {
    id: 'J3',
    key,
    sev: 'CRITICAL',
    text: `${name} is no longer running on ${chart.replace(',', ' ')} after MetaTrader 5 restarted.`,
    action: `Open that chart and re-apply the chart template for ${name} (Charts → Templates), or attach the engine again from Navigator.`,
    n: 1,
    times: [t],
    first: t,
    last: t,
    event,
    terminalId,
    term,
    engine: name,
    chart,
    history,
    isDeduced: true,
  });
}

function judgeRestart(live: LiveState, { restart, latest, loading }: Reading): void {
  if (!restart || restart.checked || loading) return;
  restart.seenAt ??= steadyNow();
  const ran = latest - restart.t - setForwardSince(restart.event);
  if (steadyNow() - restart.seenAt < (ran < LOG_RUNS ? PATIENCE : ALL_READ)) return;
  restart.checked = true;
  for (const engine of missing(runsOf(live, restart.event.terminalId), restart))
    alertMissing(live, restart.event, engine);
}

/** What only time can tell; to be called every few seconds. */
export function judgeAbsence(live: LiveState): void {
  for (const reading of live.readings.values()) judgeRestart(live, reading);
  tellNews(live);
}
