/** A deal whose order the terminal never sent is the server's: a position met its stop or its target. */
import type { Info, LiveEvent, LiveState, Position, Reading } from '../state';
import { closePosition, keyOf, sameLots } from './position';

const NO_TARGET = 1e9;

const toStop = ({ sl }: Position, price: number): number => Math.abs(sl - price);
const toTarget = ({ tp }: Position, price: number): number => Math.abs((tp || NO_TARGET) - price);
const distance = (position: Position, price: number): number =>
  Math.min(toStop(position, price), toTarget(position, price));

function reasonOf(position: Position, price: number): string {
  if (!position.sl && !position.tp) return 'closed';
  return position.sl && toStop(position, price) <= toTarget(position, price) ? 'stop-loss hit' : 'take-profit hit';
}

function closedByServer(live: LiveState, { terminalId, t = 0, info }: LiveEvent): void {
  const { side, sym, lots, price } = info as Required<Info>;
  const alike = [...live.pos.values()].filter(
    (position) =>
      position.terminalId === terminalId &&
      position.side !== side &&
      position.sym === sym &&
      sameLots(position.lots, lots) &&
      (position.opened.t ?? 0) <= t,
  );
  // The engine's decision log may have told it already.
  const told = alike.find(({ closed, close }) => closed.server && close === price);
  if (told) {
    told.closed = { t };
    return;
  }
  const [nearest] = alike.filter(({ open }) => open).sort((a, b) => distance(a, price) - distance(b, price));
  if (nearest) closePosition(nearest, { t }, price, reasonOf(nearest, price));
}

/** Judges the waiting deals. The line that proves one to be the terminal's own comes within a second. */
export function judgeDeals(live: LiveState, reading: Reading, all = false): void {
  const waiting = reading.deals;
  reading.deals = waiting.filter(({ t = 0 }) => !all && reading.latest - t < 1000);
  for (const deal of waiting)
    if (!reading.deals.includes(deal) && !live.orders.get(keyOf(deal.terminalId, deal.info.order!))?.own)
      closedByServer(live, deal);
}
