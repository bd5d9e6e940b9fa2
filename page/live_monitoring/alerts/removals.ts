/** Engines that leave their charts: which of them the trader should hear of. */
import { buildRoot, type ChartChange, readChartChange } from '../../../bridge/log_lines';
import { runsOf } from '../intake/presence';
import type { LiveAlert, LiveEvent, LiveState } from '../state';
import { setForwardSince } from '../times';

const MINUTE = 60_000;

/** A terminal that closes takes its engines from their charts before it says so: no hand did. */
export const closedWith = (exit: number, removal: number): boolean => removal <= exit && exit - removal <= MINUTE;

/** Alerts of engines that have left their charts and were not back so far. */
const removalsOf = (live: LiveState, terminalId: string): LiveAlert[] =>
  live.alerts.filter(
    (alert) => alert.settlesWithin && !alert.handled && !alert.isOver && alert.terminalId === terminalId,
  );

function withdraw(live: LiveState, alerts: LiveAlert[]): void {
  live.alerts = live.alerts.filter((alert) => !alerts.includes(alert));
}

export function noteExit(live: LiveState, { terminalId, t = 0 }: LiveEvent): void {
  runsOf(live, terminalId).exits.push(t);
  withdraw(
    live,
    removalsOf(live, terminalId).filter(({ event }) => closedWith(t, event.t ?? 0)),
  );
}

function isBack({ event: removal }: LiveAlert, event: LiveEvent, back: ChartChange): boolean {
  const gone = readChartChange(removal.msg);
  // Of two lines that were read as they were written, only a clock that was set back puts the second first.
  const isInOrder = (event.t ?? 0) >= (removal.t ?? 0) || (!event.history && !removal.history);
  return (
    isInOrder &&
    gone?.symbol === back.symbol &&
    gone.timeframe === back.timeframe &&
    buildRoot(gone.name) === buildRoot(back.name)
  );
}

/**
 * An engine that is soon back on its chart was no problem: its alert goes. Copies of one build count as the same engine.
 * The name of the copy that had left, if there was one.
 */
export function noteReturn(live: LiveState, event: LiveEvent, back: ChartChange): string | undefined {
  const returned = removalsOf(live, event.terminalId).filter((alert) => isBack(alert, event, back));
  const wasAway = ({ event: removal }: LiveAlert): number =>
    (event.t ?? 0) - (removal.t ?? 0) - setForwardSince(removal);
  const soon = returned.filter((alert) => wasAway(alert) <= alert.settlesWithin!);
  for (const alert of returned) alert.isOver = true;
  withdraw(live, soon);
  return soon[0] && readChartChange(soon[0].event.msg)!.name;
}
