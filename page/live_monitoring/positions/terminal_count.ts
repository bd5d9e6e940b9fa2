import { readingOf } from '../intake/readings';
import type { LiveEvent, LiveState } from '../state';
import { areAllKnown, unexplained } from './account';
import { settleDeals } from './outside_deals';
import { closePosition, positionsOf } from './position';
import { judgeDeals } from './server_deals';

export function takeCount(live: LiveState, event: LiveEvent): void {
  const { terminalId, term, history, t = 0, msg } = event;
  const [, account = '', number] = /^'([^']*)': terminal synchronized .*: (\d+) positions/.exec(msg) ?? [];
  if (!number) return;
  const count = Number(number);
  judgeDeals(live, readingOf(live, terminalId, history), true);
  const wereAllKnown = areAllKnown(live, event, account);
  if (!history || t >= (live.counted.get(terminalId)?.t ?? 0))
    live.counted.set(terminalId, { t, term, account, count });
  if (count) {
    if (wereAllKnown) settleDeals(live, terminalId, account, unexplained(live, terminalId));
    return;
  }
  // While it was away, the server may have closed positions of which its Journal tells nothing.
  for (const position of positionsOf(live, terminalId, account))
    if (position.open && (!history || (position.opened.t ?? 0) <= t)) closePosition(position, { t }, 0, 'closed');
}
