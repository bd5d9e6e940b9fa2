/** Each time it connects, a terminal writes how many positions are open: "terminal synchronized with Broker: 2 positions". */

import { isWatched, readingOf } from '../intake/readings';
import type { LiveEvent, LiveState } from '../state';
import { localTime } from '../times';
import { closePosition, positionsOf } from './position';
import { judgeDeals } from './server_deals';

export function takeCount(live: LiveState, { terminalId, term, history, t = 0, msg }: LiveEvent): void {
  const [, account = '', number] = /^'([^']*)': terminal synchronized .*: (\d+) positions/.exec(msg) ?? [];
  if (!number) return;
  const count = Number(number);
  if (!history || t >= (live.counted.get(terminalId)?.t ?? 0))
    live.counted.set(terminalId, { t, term, account, count });
  judgeDeals(live, readingOf(live, terminalId, history), true);
  if (count) return;
  // While it was away, the server may have closed positions of which its Journal tells nothing.
  for (const position of positionsOf(live, terminalId, account))
    if (position.open && (!history || (position.opened.t ?? 0) <= t)) closePosition(position, { t }, 0, 'closed');
}

/** How many more positions were open at that count than the logs explain. They are older, or have closed unseen. */
export function unexplained(live: LiveState, terminalId: string): number {
  const { t = 0, account = '', count = 0 } = live.counted.get(terminalId) ?? {};
  const wereOpen = positionsOf(live, terminalId, account).filter(
    ({ day, open, opened, closed }) =>
      (opened.t ?? 0) <= t &&
      (open ? isWatched(live, terminalId, day) : (localTime(live, terminalId, closed) ?? 0) > t),
  );
  return count - wereOpen.length;
}
