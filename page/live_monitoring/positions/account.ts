/**
 * What a terminal tells of its account each time it connects: how many positions are open, "terminal synchronized with
 * Broker: 2 positions", and how they are kept, "trading has been enabled - hedging mode".
 */
import { isSilent, isWatched } from '../intake/readings';
import type { LiveEvent, LiveState, Position } from '../state';
import { localTime } from '../times';
import { positionsOf } from './position';

export const accountKey = (terminalId: string, account: string): string => `${terminalId}|${account}`;

export const setNetting = ({ netting }: LiveState, terminalId: string, account: string, isNetting: boolean): unknown =>
  netting.set(accountKey(terminalId, account), isNetting);

/** Nothing while the terminal has not told which kind it is. */
export const isNetting = ({ netting }: LiveState, terminalId: string, account: string): boolean | undefined =>
  netting.get(accountKey(terminalId, account));

/** Not only on the day that a log of before tells of. */
export const isOpenNow = (live: LiveState, { open, day, terminalId }: Position): boolean =>
  open && !isSilent(live, terminalId) && isWatched(live, terminalId, day);

/** How many more positions were open at its last count than the logs explain. They are older, were opened elsewhere, or have closed unseen. */
export function unexplained(live: LiveState, terminalId: string): number {
  const { t = 0, account = '', count = 0 } = live.counted.get(terminalId) ?? {};
  const wereOpen = positionsOf(live, terminalId, account).filter(
    ({ day, open, opened, closed }) =>
      (opened.t ?? 0) <= t &&
      (open ? isWatched(live, terminalId, day) : (localTime(live, terminalId, closed) ?? 0) > t),
  );
  return count - wereOpen.length;
}

/**
 * The last count can be lower than what was known then: so many positions closed while the terminal was away, all of them
 * among those that nothing has shown to be open since.
 */
export function uncounted(live: LiveState, terminalId: string): { missing: number; suspects: Position[] } {
  const { t = 0, count = 0, known = [] } = live.counted.get(terminalId) ?? {};
  const wereOpen = known.filter(({ open, closed }) => open || (localTime(live, terminalId, closed) ?? 0) > t);
  const suspects = wereOpen.filter(({ open, seenOpen = 0 }) => open && seenOpen <= t);
  return { missing: Math.max(0, wereOpen.length - count), suspects };
}

/**
 * Whether all positions are known that are open when a line is written. Between days that were loaded
 * by hand others may lie.
 */
export function areAllKnown(live: LiveState, { terminalId, day, t = 0 }: LiveEvent, account: string): boolean {
  const counted = live.counted.get(terminalId);
  const isWhole = [day, counted?.day ?? ''].every((one) => isWatched(live, terminalId, one));
  const isCounted = isWhole && counted?.account === account && t >= counted.t;
  return isCounted && unexplained(live, terminalId) === 0;
}

/** Between two days that were loaded by hand, the position of the first may have been closed. */
export const isTogether = (live: LiveState, { terminalId, day }: Position, other: { day: string }): boolean =>
  day === other.day || (isWatched(live, terminalId, day) && isWatched(live, terminalId, other.day));
