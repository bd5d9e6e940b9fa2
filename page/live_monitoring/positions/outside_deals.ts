/**
 * Deals whose orders this terminal never sent. The server has ended a position at its stop or target, or somebody has
 * traded on a phone or in a second terminal. The Journal tells the deal alone: what it did follows from the positions
 * that were open then, and is thought over when one of them proves to be open still.
 */
import { isWatched } from '../intake/readings';
import type { Info, LiveEvent, LiveState, Order, OutsideDeal, Position } from '../state';
import { localTime } from '../times';
import { areAllKnown, isNetting, isTogether } from './account';
import { closePosition, compareNotes, keyOf, newPosition, orderOf, positionsOf, sameLots } from './position';

const NO_TARGET = 1e9;

const distance = ({ sl, tp }: Position, price: number): number =>
  Math.min(Math.abs(sl - price), Math.abs((tp || NO_TARGET) - price));

/**
 * Which of its levels a price has reached. A stop is filled at the next price: after a weekend far beyond it, at times a
 * little before it. What is little depends on how close together the levels are.
 */
function levelAt({ side, entry, sl, tp }: Position, price: number): 'stop' | 'target' | undefined {
  const up = side === 'buy' ? 1 : -1;
  const little = Math.min(price / 10_000, Math.abs((tp || entry) - (sl || entry)) / 10);
  if (sl && (price - sl) * up <= little) return 'stop';
  return tp && (tp - price) * up <= little ? 'target' : undefined;
}

const REASONS = { stop: 'stop-loss hit', target: 'take-profit hit' };

function reopen(position: Position): void {
  Object.assign(position, { open: true, closed: {}, close: 0, reason: '', money: undefined, stated: undefined });
}

/** Whoever has told of a position's end since then knows better. */
function release(deal: OutsideDeal): void {
  for (const position of deal.positions.splice(0)) {
    if (position.outside !== deal) continue;
    if (!position.open) reopen(position);
    position.outside = undefined;
  }
}

function tie(deal: OutsideDeal, positions: Position[]): void {
  deal.positions = positions;
  for (const position of positions) position.outside = deal;
}

const MINUTE = 60_000;

/** Open positions of which the deal can have ended the whole or a part. It is judged a little after it came, or late. */
function openAgainst(live: LiveState, { terminalId, history, t = 0, info }: LiveEvent, isLate: boolean): Position[] {
  const { account, side, sym, lots } = info as Required<Info>;
  // Times that lie further ahead are those of a clock that was set back, unless they had time to come.
  const isLater = (time = 0): boolean => time > t && (history || isLate || time - t < MINUTE);
  return positionsOf(live, terminalId, account).filter(
    (position) =>
      position.open &&
      position.side !== side &&
      position.sym === sym &&
      (position.lots > lots || sameLots(position.lots, lots)) &&
      !isLater(position.opened.t) &&
      !isLater(position.seenOpen),
  );
}

/** The position that the deal has ended. One that has a stop or a target ends there, or by somebody's hand. */
function findEnded(live: LiveState, { terminalId, info }: LiveEvent, against: Position[]): Position | undefined {
  const { account, lots, price } = info as Required<Info>;
  const isCertain = (position: Position): boolean =>
    isNetting(live, terminalId, account) || (!position.sl && !position.tp) || Boolean(levelAt(position, price));
  // What was open on a day that was loaded by hand has mostly closed since, and engines end their positions themselves.
  const doubts = ({ day, isForeign }: Position): number =>
    2 * Number(!isWatched(live, terminalId, day)) + Number(!isForeign);
  return against
    .filter((position) => sameLots(position.lots, lots) && isCertain(position))
    .sort((a, b) => distance(a, price) - distance(b, price) || doubts(a) - doubts(b))[0];
}

function end(live: LiveState, deal: OutsideDeal, position: Position): void {
  const { t, info } = deal.event;
  const { outside: earlier } = position;
  const level = levelAt(position, info.price!);
  closePosition(position, { t }, info.price!, level ? REASONS[level] : 'closed');
  tie(deal, [position]);
  if (earlier) thinkOver(live, earlier);
}

function openPosition(live: LiveState, event: LiveEvent): void {
  const { terminalId, t, info } = event;
  const { order = '', price } = info;
  const key = keyOf(terminalId, order);
  if (live.pos.has(key)) return;
  const position = { ...newPosition(event, info), entry: price!, opened: { t }, isForeign: true } satisfies Position;
  live.pos.set(key, position);
  // Its order can have more deals.
  orderOf(live, terminalId, order).placed = { sl: 0, tp: 0 };
  compareNotes(live, position);
}

/** That may have ended a position, or opened another one which is open still. */
const isUndecided = (position: Position): boolean => Boolean(position.outside && !position.outside.isUndone);

function conclude(live: LiveState, deal: OutsideDeal, isLate: boolean): void {
  const { event } = deal;
  const { account, side, sym, lots } = event.info as Required<Info>;
  const isNow = ({ terminalId, day }: Position): boolean => isWatched(live, terminalId, day);
  const all = openAgainst(live, event, isLate);
  const against = all.every(isNow) || !areAllKnown(live, event, account) ? all : all.filter(isNow);
  const ended = findEnded(live, event, against);
  if (ended) {
    end(live, deal, ended);
    return;
  }
  const doubtful = against.filter((position) => isTogether(live, position, event) && !isUndecided(position));
  const alike = doubtful.filter((position) => sameLots(position.lots, lots));
  // Few close a part.
  tie(deal, alike.length ? alike : doubtful);
  if (doubtful.length || deal.isUndone || !areAllKnown(live, event, account)) return;
  const undone = positionsOf(live, event.terminalId, account).find(
    (position) =>
      position.open &&
      isUndecided(position) &&
      position.sym === sym &&
      position.side === side &&
      sameLots(position.outside!.event.info.lots!, lots),
  );
  if (undone) undone.outside!.isUndone = true;
  else openPosition(live, event);
}

function thinkOver(live: LiveState, deal: OutsideDeal): void {
  release(deal);
  conclude(live, deal, true);
}

const QUARTER = 900_000;

/** The end that a decision log has told before its deal came. */
function findStated(live: LiveState, { terminalId, t = 0, info }: LiveEvent): Position | undefined {
  const { account, side, sym, lots, price } = info as Required<Info>;
  const isNear = ({ close, closed }: Position): boolean =>
    Math.abs(close - price) <= price / 2000 && Math.abs((localTime(live, terminalId, closed) ?? 0) - t) <= QUARTER;
  return positionsOf(live, terminalId, account).find(
    (position) =>
      position.stated !== undefined &&
      position.side !== side &&
      position.sym === sym &&
      sameLots(position.lots, lots) &&
      (position.close === price || isNear(position)),
  );
}

export function takeOutsideDeal(live: LiveState, event: LiveEvent): void {
  const stated = findStated(live, event);
  if (stated) {
    Object.assign(stated, { closed: { t: event.t }, stated: undefined });
    return;
  }
  const deal: OutsideDeal = { event, positions: [] };
  orderOf(live, event.terminalId, event.info.order!).outside = deal;
  conclude(live, deal, false);
}

/** The order was the terminal's own after all, or has another deal. */
export function takeBack(live: LiveState, order: Order): void {
  const { outside } = order;
  if (!outside) return;
  release(outside);
  const { terminalId, info } = outside.event;
  const key = keyOf(terminalId, info.order!);
  if (live.pos.get(key)?.isForeign) live.pos.delete(key);
  Object.assign(order, { outside: undefined, placed: undefined });
}

/** What the server did for a position at its terminal's request shows that it was open when that was asked for. */
export function noteOpen(live: LiveState, position: Position, asked: number): void {
  const { terminalId, open, outside, closed, stated = 0 } = position;
  position.seenOpen = Math.max(position.seenOpen ?? 0, asked);
  // Until the server's clock is known, its times tell nothing.
  const isTimed = !closed.server || live.clock.has(terminalId);
  const end = open ? outside?.event.t : isTimed && localTime(live, terminalId, closed);
  if ((open && !outside) || asked <= Math.max(end || 0, stated)) return;
  if (!open) reopen(position);
  if (outside) thinkOver(live, outside);
}

const undecidedOf = (live: LiveState, terminalId: string, account: string): Position[] =>
  positionsOf(live, terminalId, account).filter((position) => position.open && isUndecided(position));

/** On a netting account a deal does only one thing. */
export function decideDeals(live: LiveState, terminalId: string, account: string): void {
  for (const { outside } of undecidedOf(live, terminalId, account)) if (outside) thinkOver(live, outside);
}

/** The terminal has counted so many positions more than are known: its count tells whether deals ended or opened some. */
export function settleDeals(live: LiveState, terminalId: string, account: string, more: number): void {
  const positions = undecidedOf(live, terminalId, account);
  const deals = new Set(positions.map(({ outside }) => outside!));
  const isWhole = ({ lots, outside }: Position): boolean => sameLots(lots, outside!.event.info.lots!);
  if (more === deals.size)
    for (const deal of deals) {
      release(deal);
      openPosition(live, deal.event);
    }
  else if (more === -deals.size && positions.length === deals.size && positions.every(isWhole))
    for (const position of positions) {
      const { t, info } = position.outside!.event;
      closePosition(position, { t }, info.price!, 'closed');
    }
}
