import { DAY, timeText } from '../../base/format';
import { type Html, html } from '../../base/html';
import type { LiveState, Moment } from '../state';
import { clockNow, localTime, shownTime } from '../times';

const isToday = (local: number): boolean => Math.floor(local / DAY) === Math.floor(clockNow() / DAY);

/** The date of today is there to be read aloud and copied, not to be looked at. */
export function printTime(live: LiveState, terminalId: string, moment: Moment): Html {
  const shown = shownTime(live, terminalId, moment);
  if (shown === undefined) return html``;
  const [date, time] = timeText(shown).split(' ');
  const today = isToday(localTime(live, terminalId, moment)!);
  return html`<time><span${today ? html` class="live-date"` : ''}>${date} </span>${time}</time>`;
}
