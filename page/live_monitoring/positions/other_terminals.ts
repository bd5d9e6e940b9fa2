/** Several terminals here may be signed in to one account. Each has its own Journal, and sends orders of its own. */
import type { LiveEvent, LiveState, Position } from '../state';
import { isNetting, isOpenNow } from './account';
import { keyOf } from './position';

/**
 * Which position the order behind a deal has opened or closed, where another terminal on the account has sent it. On a
 * netting account there is but one.
 */
export function toldElsewhere(live: LiveState, { terminalId, info }: LiveEvent): Position | undefined {
  if (isNetting(live, terminalId, info.account!) !== false) return undefined;
  for (const other of live.counted.keys()) {
    if (other === terminalId) continue;
    const key = keyOf(other, info.order!);
    const opened = live.pos.get(key);
    const changed = live.orders.get(key)?.closes ?? (opened?.isForeign ? undefined : opened);
    if (changed?.account === info.account) return changed;
  }
  return undefined;
}

/**
 * Another terminal on the account has opened it, and lists it with its engine and its stops. One that has closed since
 * only lists it as open that day.
 */
function isListedElsewhere(live: LiveState, position: Position): boolean {
  const { terminalId, account, ticket, open, isForeign } = position;
  if (!open || !isForeign || isNetting(live, terminalId, account) !== false) return false;
  const isOutdated = (own: Position): boolean => own.open && !isOpenNow(live, own) && isOpenNow(live, position);
  return [...live.counted.keys()].some((other) => {
    const own = live.pos.get(keyOf(other, ticket));
    return own?.account === account && !own.isForeign && !isOutdated(own);
  });
}

/** For the trader: each that is open once. */
export const listedPositions = (live: LiveState): Position[] =>
  [...live.pos.values()].filter((position) => !isListedElsewhere(live, position));
