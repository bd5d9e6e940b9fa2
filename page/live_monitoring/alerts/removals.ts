/** Engines that have left their charts: which of them the trader should hear of, and which are back. */
import { buildRoot, readChartChange } from '../../../bridge/log_lines';
import { runsOf } from '../intake/presence';
import type { LiveAlert, LiveEvent, LiveState } from '../state';
import { setForwardSince } from '../times';

const MINUTE = 60_000;

/** A terminal that closes takes its engines from their charts before it says so: no hand did. */
export const closedWith = (exit: number, removal: number): boolean => removal <= exit && exit - removal <= MINUTE;

/** Open alerts of a terminal, each with the engine that it says has left its chart. */
function absencesOf({ alerts }: LiveState, terminalId: string) {
  return alerts.flatMap((alert) => {
    if (alert.handled || alert.over || alert.terminalId !== terminalId) return [];
    if (alert.isDeduced) return { alert, name: alert.engine, chart: alert.chart };
    const gone = alert.settlesWithin && readChartChange(alert.event.msg);
    return gone ? { alert, name: gone.name, chart: `${gone.symbol},${gone.timeframe}` } : [];
  });
}

function withdraw(live: LiveState, alerts: LiveAlert[]): void {
  live.alerts = live.alerts.filter((alert) => !alerts.includes(alert));
}

export function noteExit(live: LiveState, { terminalId, t = 0 }: LiveEvent): void {
  runsOf(live, terminalId).exits.push(t);
  const removals = absencesOf(live, terminalId).map(({ alert }) => alert);
  withdraw(
    live,
    removals.filter(({ isDeduced, event }) => !isDeduced && closedWith(t, event.t ?? 0)),
  );
}

/** Of two lines that were read as they were written, only a clock that was set back puts the second first. */
const isInOrder = (first: LiveEvent, second: LiveEvent): boolean =>
  (second.t ?? 0) >= (first.t ?? 0) || (!first.history && !second.history);

/**
 * An engine that is back on its chart ends its alerts. One that was soon back was no problem: its alert goes. Copies of
 * one build count as the same engine. The name of the copy that had left a moment ago, if there was one.
 */
export function noteReturn(live: LiveState, event: LiveEvent, name: string, chart: string): string | undefined {
  const returned = absencesOf(live, event.terminalId).filter(
    (gone) => gone.chart === chart && buildRoot(gone.name) === buildRoot(name) && isInOrder(gone.alert.event, event),
  );
  const wasAway = (removal: LiveEvent): number => (event.t ?? 0) - (removal.t ?? 0) - setForwardSince(removal);
  const soon = returned.filter(({ alert }) => wasAway(alert.event) <= (alert.settlesWithin ?? 0));
  for (const { alert } of returned) alert.over = event;
  withdraw(
    live,
    soon.map(({ alert }) => alert),
  );
  return soon[0]?.name;
}
