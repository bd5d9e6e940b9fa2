/** Engines that have left their charts: which of them the trader should hear of, and which are back. */
import { buildRoot, readChartChange } from '../../../bridge/log_lines';
import { noteClosing } from '../intake/presence';
import type { LiveEvent, LiveState } from '../state';
import { isInOrder } from '../times';
import { end } from './judge';

/** Open alerts of a terminal, each with the engine that it says has left its chart. */
function absencesOf({ alerts }: LiveState, terminalId: string) {
  return alerts.flatMap((alert) => {
    if (alert.handled || alert.over || alert.terminalId !== terminalId) return [];
    if (alert.isDeduced) return { alert, name: alert.engine, chart: alert.chart };
    const gone = alert.settlesWithin && readChartChange(alert.event.msg);
    return gone ? { alert, name: gone.name, chart: `${gone.symbol},${gone.timeframe}` } : [];
  });
}

/** The terminal closes. It has taken its engines from their charts: no hand did. */
export function noteExit(live: LiveState, event: LiveEvent): void {
  const { removals } = noteClosing(live, event);
  const removed = absencesOf(live, event.terminalId).map(({ alert }) => alert);
  const closed = removed.filter(({ isDeduced, event: { t = 0 } }) => !isDeduced && removals.includes(t));
  live.alerts = live.alerts.filter((alert) => !closed.includes(alert));
}

/**
 * An engine that is back on its chart ends its alerts. Copies of one build count as the same engine. The name of the
 * copy that had left a moment ago, if there was one.
 */
export function noteReturn(live: LiveState, event: LiveEvent, name: string, chart: string): string | undefined {
  const returned = absencesOf(live, event.terminalId).filter(
    (gone) => gone.chart === chart && buildRoot(gone.name) === buildRoot(name) && isInOrder(gone.alert.event, event),
  );
  const settled = end(
    live,
    returned.map(({ alert }) => alert),
    event,
  );
  return returned.find(({ alert }) => settled.includes(alert))?.name;
}
