import { buildRoot, type ChartChange, readChartChange } from '../../../bridge/log_lines';
import type { LiveEvent, LiveState } from '../state';

/**
 * An engine that is back on its chart was no problem: its alert goes. Copies of one build count as the same engine.
 * The name of the copy that had left, if there was one.
 */
export function takeBackRemoval(live: LiveState, event: LiveEvent, back: ChartChange): string | undefined {
  const left = live.alerts.filter(({ settlesWithin, handled, terminalId, event: removal }) => {
    if (!settlesWithin || handled || terminalId !== event.terminalId) return false;
    const gone = readChartChange(removal.msg);
    const away = (event.t ?? 0) - (removal.t ?? 0);
    // Of two lines that were read as they were written, only a clock that was set back puts the second first.
    const isClockBack = away < 0 && !event.history && !removal.history;
    return (
      gone?.symbol === back.symbol &&
      gone.timeframe === back.timeframe &&
      buildRoot(gone.name) === buildRoot(back.name) &&
      (isClockBack || (away >= 0 && away <= settlesWithin))
    );
  });
  live.alerts = live.alerts.filter((alert) => !left.includes(alert));
  return left[0] && readChartChange(left[0].event.msg)!.name;
}
