/** The seat's engines appear in the Live Monitor like those of a terminal on this computer. */
import type { SeatLine } from '../../bridge/seat';
import { DAY } from '../base/format';
import { logDay } from '../live_monitoring/times';

export const SEAT_TERMINAL = 'seat247';

/** A source holds colons and parentheses too, and ends at the first "): ". */
const LINE = /^(\d\d:\d\d:\d\d) (.*?\)): (.*)$/;

/** The day that brings a line nearest to the moment when it was seen, which may be after its midnight. */
function dayOf(time: string, seen: number): string {
  const [hours, minutes, seconds] = time.split(':').map(Number);
  const midnight = seen - Date.UTC(1970, 0, 1, hours, minutes, seconds);
  return logDay(Math.round(midnight / DAY) * DAY);
}

export function feedLiveMonitor(lines: SeatLine[]): void {
  const days = new Map<string, string[]>();
  for (const { line, at } of lines) {
    const [, time, source, message] = LINE.exec(line) ?? [];
    if (!time) continue;
    const day = dayOf(time, at ? at * 1000 : Date.now());
    days.set(day, [...(days.get(day) ?? []), ['SE', '0', `${time}.000`, source, message].join('\t')]);
  }
  for (const [day, written] of days)
    try {
      window.LIVE.feed({
        terminalId: SEAT_TERMINAL,
        label: '24/7 seat',
        kind: 'experts',
        file: `${day}.log`,
        lines: written,
        history: false,
      });
    } catch (error) {
      console.warn('[hosted_seat]', error);
    }
}
