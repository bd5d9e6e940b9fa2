/** A deal whose order the terminal never sent is the server's: a position met its stop or its target. */
import { isWatched, readingOf } from '../intake/readings';
import type { Info, LiveEvent, LiveState, Order, Position, Reading } from '../state';
import { steadyNow } from '../times';
import { closePosition, decimalsOf, orderOf, positionsOf, sameLots } from './position';

const NO_TARGET = 1e9;

const toStop = ({ sl }: Position, price: number): number => Math.abs(sl - price);
const toTarget = ({ tp }: Position, price: number): number => Math.abs((tp || NO_TARGET) - price);
const distance = (position: Position, price: number): number =>
  Math.min(toStop(position, price), toTarget(position, price));

function reasonOf(position: Position, price: number): string {
  if (!position.sl && !position.tp) return 'closed';
  return position.sl && toStop(position, price) <= toTarget(position, price) ? 'stop-loss hit' : 'take-profit hit';
}

function closedByServer(live: LiveState, { terminalId, history, t = 0, info }: LiveEvent): void {
  const { account, side, sym, lots, price, order } = info as Required<Info>;
  // Days are loaded in any order.
  const alike = positionsOf(live, terminalId, account).filter(
    (position) =>
      position.side !== side &&
      position.sym === sym &&
      sameLots(position.lots, lots) &&
      (!history || (position.opened.t ?? 0) <= t),
  );
  // The engine's decision log may have told it already.
  const told = alike.find(({ closed, close }) => closed.server && close === price);
  if (told) {
    told.closed = { t };
    return;
  }
  // What was open on a day that was loaded by hand has mostly closed since.
  const isOld = ({ day }: Position): number => Number(!isWatched(live, terminalId, day));
  const [nearest] = alike
    .filter(({ open }) => open)
    .sort((a, b) => distance(a, price) - distance(b, price) || isOld(a) - isOld(b));
  if (!nearest) return;
  closePosition(nearest, { t }, price, reasonOf(nearest, price));
  orderOf(live, terminalId, order).guess = { position: nearest, closed: nearest.closed };
}

/** The order was the terminal's own after all. Whoever has told of the end since then knows better. */
export function takeBackGuess({ guess }: Order): void {
  if (guess && guess.position.closed === guess.closed)
    Object.assign(guess.position, { open: true, closed: {}, close: 0, reason: '' });
}

/** Keeps a deal until its order is known. One order can be filled in several deals, which count as one. */
export function keepDeal(live: LiveState, { deals }: Reading, event: LiveEvent): void {
  const info = event.info as Required<Info>;
  const at = deals.findIndex((deal) => deal.event.info.order === info.order);
  const [before] = at < 0 ? [] : deals.splice(at, 1);
  const { lots, price } = (before?.event.info ?? { lots: 0, price: 0 }) as Required<Info>;
  const allLots = lots + info.lots;
  const mean = (lots * price + info.lots * info.price) / allLots;
  const whole = { ...info, lots: allLots, price: Number(mean.toFixed(decimalsOf(live, event.terminalId, info.sym))) };
  deals.push({ event: { ...event, info: whole }, cameAt: steadyNow() });
}

const PROVEN_WITHIN = 1000;
/** The log may have nothing more to say. Its next lines can be read a little later than they were written. */
const PATIENCE = 5000;

type WaitingDeal = Reading['deals'][number];

function judge(live: LiveState, reading: Reading, isDue: (deal: WaitingDeal) => boolean): void {
  const waiting = reading.deals;
  if (!waiting.length) return;
  reading.deals = waiting.filter((deal) => !isDue(deal));
  for (const { event } of waiting.filter(isDue))
    if (!orderOf(live, event.terminalId, event.info.order!).own) closedByServer(live, event);
}

/** Judges the waiting deals. The line that proves one to be the terminal's own comes within a second. */
export const judgeDeals = (live: LiveState, reading: Reading, all = false): void =>
  judge(
    live,
    reading,
    ({ event, cameAt }) => all || reading.latest - (event.t ?? 0) >= PROVEN_WITHIN || steadyNow() - cameAt >= PATIENCE,
  );

/** Before a later line of the Journal changes positions: a deal ended one of those that there were then. */
export function judgeDealsBefore(live: LiveState, { terminalId, history, day, t = 0 }: LiveEvent): void {
  const isProven = ({ event }: WaitingDeal): boolean => t - (event.t ?? 0) >= PROVEN_WITHIN;
  const past = readingOf(live, terminalId, true);
  // Several days can be on their way, in any order.
  judge(live, past, (deal) => isProven(deal) && (history ? deal.event.day === day : !past.loading));
  if (!history) judge(live, readingOf(live, terminalId, false), isProven);
}
