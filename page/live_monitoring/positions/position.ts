import type { Info, LiveEvent, LiveState, Moment, Order, Position } from '../state';
import { learnClock } from '../times';

/** By terminal and number, of an order as of the position that it opens. */
export const keyOf = (terminalId: string, order: string): string => `${terminalId}:${order}`;

export function orderOf({ orders }: LiveState, terminalId: string, number: string): Order {
  const key = keyOf(terminalId, number);
  const order = orders.get(key) ?? {};
  orders.set(key, order);
  return order;
}

/** Volumes are decimals: 0.3 - 0.1 - 0.1 is a little less than 0.1. */
export const sameLots = (a: number, b: number): boolean => Math.abs(a - b) < 1e-9;
export const roundLots = (lots: number): number => Number(lots.toFixed(8));

/** One terminal can sign in to several accounts. Decision logs name none. */
export const positionsOf = ({ pos }: LiveState, terminalId: string, account: string): Position[] =>
  [...pos.values()].filter(
    (position) => position.terminalId === terminalId && (!position.account || position.account === account),
  );

export const newPosition = ({ terminalId, term, day }: LiveEvent, info: Info): Position => ({
  ticket: info.ticket || info.order || '',
  terminalId,
  term,
  account: info.account ?? '',
  side: info.side ?? '',
  lots: info.lots ?? 0,
  ordered: info.lots ?? 0,
  sym: info.sym ?? '',
  entry: 0,
  sl: 0,
  tp: 0,
  moves: [],
  opened: {},
  day,
  open: true,
  engine: '',
  book: '',
  close: 0,
  closed: {},
  reason: '',
  noop: 0,
});

/** Journal and decision log tell of the same opening: the one knows the owner, and both together the server's clock. */
export function compareNotes(live: LiveState, position: Position): void {
  const { terminalId, ticket, opened } = position;
  const { told, placed } = orderOf(live, terminalId, ticket);
  if (!told) return;
  Object.assign(position, { engine: told.engine, book: told.book, signed: true });
  // The price of a pending order may be reached hours after its engine has told of it.
  if (!placed) learnClock(live, terminalId, told.t, opened.t);
}

/** The engine that has opened a position says so itself. Its line can come before or after the Journal's. */
export function noteOwner(live: LiveState, terminalId: string, order: string, told: Required<Order>['told']): void {
  orderOf(live, terminalId, order).told = told;
  const position = live.pos.get(keyOf(terminalId, order));
  if (position) compareNotes(live, position);
}

export function closePosition(position: Position, closed: Moment, price: number, reason: string): void {
  const end = { open: false, closed, close: price || position.close, reason: reason || position.reason };
  Object.assign(position, end, { endedBy: undefined, stated: undefined });
}

/** Of the symbol's prices, as deals write them. */
export const decimalsOf = ({ decimals }: LiveState, terminalId: string, sym: string): number =>
  decimals.get(`${terminalId}|${sym}`) ?? 2;

/** The result in points: the last decimal of the symbol's prices. */
export function pointsOf(live: LiveState, { terminalId, sym, side, entry, close }: Position): number | undefined {
  if (!entry || !close) return undefined;
  const perPoint = 10 ** decimalsOf(live, terminalId, sym);
  return Math.round((side === 'buy' ? close - entry : entry - close) * perPoint) || 0;
}
