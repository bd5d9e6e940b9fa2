/**
 * Brokers keep accounts in two ways. Hedging: each order opens a position of its own. Netting: a symbol has one position,
 * which further orders enlarge, reduce, close or turn round. A terminal writes which it is each time it connects:
 * "trading has been enabled - hedging mode".
 */
import type { Info, LiveEvent, LiveState, Position } from '../state';
import { isNetting, isTogether, setNetting, unexplained } from './account';
import { decideDeals } from './outside_deals';
import { closePosition, decimalsOf, keyOf, positionsOf, sameLots } from './position';

export function takeMode(live: LiveState, { terminalId, msg }: LiveEvent): void {
  const [, account = '', mode] =
    /^'([^']*)': trading has been enabled - (hedging|netting|exchange) mode/.exec(msg) ?? [];
  if (!mode) return;
  setNetting(live, terminalId, account, mode !== 'hedging');
  if (mode !== 'hedging') decideDeals(live, terminalId, account);
  net(live, terminalId, account);
}

const roundLots = (lots: number): number => Number(lots.toFixed(8));

/** What the later position's order did to the earlier one; the position that is open then. */
function merge(live: LiveState, position: Position, next: Position): Position | undefined {
  const { terminalId, sym, sl, tp } = next;
  const forget = (): unknown => live.pos.delete(keyOf(terminalId, next.ticket));
  if (next.side === position.side) {
    const lots = roundLots(position.lots + next.lots);
    const mean = (position.lots * position.entry + next.lots * next.entry) / lots;
    Object.assign(position, { lots, sl, tp, entry: Number(mean.toFixed(decimalsOf(live, terminalId, sym))) });
    forget();
    return position;
  }
  if (next.lots < position.lots && !sameLots(next.lots, position.lots)) {
    position.lots = roundLots(position.lots - next.lots);
    forget();
    return position;
  }
  closePosition(position, next.opened, next.entry, 'closed by the engine');
  next.lots = roundLots(next.lots - position.lots);
  if (next.lots) return next;
  forget();
  return undefined;
}

/** Leaves one open position for each symbol of a netting account. */
export function net(live: LiveState, terminalId: string, account: string): void {
  if (!isNetting(live, terminalId, account)) return;
  const opened = ({ opened: { t } }: Position): number => t ?? 0;
  const standing = new Map<string, Position | undefined>();
  const open = positionsOf(live, terminalId, account).filter(({ open, entry }) => open && entry);
  for (const next of open.sort((a, b) => opened(a) - opened(b))) {
    const before = standing.get(next.sym);
    standing.set(next.sym, before && isTogether(live, before, next) ? merge(live, before, next) : next);
  }
}

const doubtOf = ({ lots: all }: Position, { side, lots, price }: Required<Info>): string =>
  `${lots} lots were ${side === 'buy' ? 'bought' : 'sold'} at ${price} outside this terminal, on a phone for example. That may have closed ${sameLots(lots, all) ? 'this position' : 'a part of this position'}.`;

/** Why the position may not be there, although the logs tell of its opening and of no end. */
export function doubtAbout(live: LiveState, position: Position): string | undefined {
  const { open, terminalId, account, sym, side, opened, outside } = position;
  if (open && outside) return doubtOf(position, outside.event.info as Required<Info>);
  if (!open || isNetting(live, terminalId, account) === false) return undefined;
  const isOpposite = (other: Position): boolean =>
    other.open && other.sym === sym && other.side !== side && isTogether(live, position, other);
  const opposite = positionsOf(live, terminalId, account).find(isOpposite);
  if (opposite)
    return `On a netting account it is one position with #${opposite.ticket}. The logs do not tell yet which kind this is.`;
  const counted = live.counted.get(terminalId);
  const mayChangeOlder =
    counted?.account === account && (opened.t ?? 0) > counted.t && unexplained(live, terminalId) > 0;
  return mayChangeOlder ? 'Its order may have closed a position that is older than the logs.' : undefined;
}
