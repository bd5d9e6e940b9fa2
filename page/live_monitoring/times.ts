import { DAY, dayStamp, pad2 } from '../base/format';
import type { LiveEvent, LiveState, Moment } from './state';

/** This computer's clock as logs write it: as if it were UTC. */
export const asWritten = (time: number): number => time - new Date(time).getTimezoneOffset() * 60_000;

/** For waits: nobody sets this clock back. */
export const steadyNow = (): number => performance.now();

export const clockNow = (): number => asWritten(Date.now());

/** "20260105", as the day's logs are named. */
export const logDay = (time: number): string => dayStamp(new Date(time)).replaceAll('-', '');

/** As a number that grows by one at midnight. */
export const today = (): number => Math.floor(clockNow() / DAY);

/** How far this computer's clock is ahead of the steady one. Only setting it changes that. */
export const clockLead = (): number => clockNow() - steadyNow();

/** By how much the clock was set forward since a line was read: between the times of lines, that is no time that passed. */
export const setForwardSince = ({ lead = 0, history }: LiveEvent): number =>
  history ? 0 : Math.max(0, clockLead() - lead);

/** Of two lines that were read as they were written, only a clock that was set back puts the second first. */
export const isInOrder = (first: LiveEvent, second: LiveEvent): boolean =>
  (second.t ?? 0) >= (first.t ?? 0) || (!first.history && !second.history);

const offsetOf = ({ clock }: LiveState, terminalId: string): number => clock.get(terminalId)?.off ?? 0;

/** On this computer's clock, by which moments are compared. */
export const localTime = (live: LiveState, terminalId: string, { t, server }: Moment): number | undefined =>
  t === undefined || !server ? t : t - offsetOf(live, terminalId);

/** What the application itself does belongs to no terminal: it stands among their lines, on the clock that they share. */
function shownOffset(live: LiveState, terminalId: string): number {
  const offsets = new Set([...live.clock.values()].map(({ off }) => off));
  return !terminalId && offsets.size === 1 ? [...offsets][0]! : offsetOf(live, terminalId);
}

/** On the broker server's clock, once it is known. */
export const shownTime = (live: LiveState, terminalId: string, { t, server }: Moment): number | undefined =>
  t === undefined || server ? t : t + shownOffset(live, terminalId);

const QUARTER = 900_000;

/** No zone is further from another; a file that was copied looks as if its last row were new. */
const FURTHEST = 14 * 4 * QUARTER;

/** Learns the server's clock from one moment on both clocks. What happened before the last such moment tells nothing new. */
export function learnClock(
  live: LiveState,
  terminalId: string,
  server?: number,
  local?: number,
  isGuess = false,
): void {
  if (server === undefined || local === undefined) return;
  const known = live.clock.get(terminalId);
  if (known && (known.isGuess === isGuess ? local < known.learnt : isGuess)) return;
  // Rounded, since an engine writes its row a little later.
  const off = Math.round((server - local) / QUARTER) * QUARTER;
  if (!isGuess || Math.abs(off) <= FURTHEST) live.clock.set(terminalId, { off, learnt: local, isGuess });
}

/** "+2:00", "-0:30"; nothing while the server's clock is not known. */
export function offsetLabel({ clock }: LiveState, terminalId: string): string | undefined {
  const off = clock.get(terminalId)?.off;
  if (off === undefined) return undefined;
  const minutes = Math.abs(off) / 60_000;
  return `${off < 0 ? '-' : '+'}${Math.floor(minutes / 60)}:${pad2(minutes % 60)}`;
}
