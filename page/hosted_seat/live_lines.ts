/** The seat's engines appear in the Live Monitor like those of a terminal on this computer. */
import type { SeatLine } from '../../bridge/seat';

export const SEAT_TERMINAL = 'seat247';

/** A source holds colons and parentheses too, and ends at the first "): ". */
const LINE = /^(\d\d:\d\d:\d\d) (.*?\)): (.*)$/;

export function feedLiveMonitor(lines: SeatLine[]): void {
  const days = new Map<string, string[]>();
  for (const { line, at } of lines) {
    const [, time, source, message] = LINE.exec(line) ?? [];
    if (!time) continue;
    const day = new Date(at ? at * 1000 : Date.now()).toISOString().slice(0, 10).replaceAll('-', '');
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
