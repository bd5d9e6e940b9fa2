/**
 * "Close By" closes two positions by each other, the larger one in part. Its order has a deal for each of them, and so
 * has both bought and sold.
 */
import type { LiveState, Position, TradeEvent } from '../state';
import { areAllKnown } from './account';
import { noteUnclear, openAgainst, takeStated } from './outside_deals';
import { closePosition, roundLots, sameLots } from './position';

function reduce(position: Position, { t, info: { lots } }: TradeEvent): void {
  // No price tells what each of the two has gained.
  if (sameLots(position.lots, lots)) closePosition(position, { t }, 0, 'closed by an opposite position');
  else position.lots = roundLots(position.lots - lots);
}

/**
 * The deals have the prices at which the two positions were opened, or both have one of these prices. Then the other
 * position is unclear where several can be meant, such as those of a grid.
 */
export function closeByEachOther(live: LiveState, deals: readonly [TradeEvent, TradeEvent]): void {
  const [{ info }] = deals;
  const prices = new Set(deals.map((event) => event.info.price));
  const wereAllKnown = areAllKnown(live, deals[0], info.account);
  const isWhole = ({ lots }: Position): boolean => sameLots(lots, info.lots);
  const sides = deals.map((event) => {
    const open = openAgainst(live, event, false).filter((position) => position.open);
    const priced = open.filter(({ entry }) => prices.has(entry));
    return { event, open, priced: priced.find(isWhole) ?? priced[0] };
  });
  // At most one of the two is closed in part.
  const hasRest = sides.some(({ priced }) => priced && !isWhole(priced));
  for (const { event, open, priced } of sides) {
    if (takeStated(live, event)) continue;
    const meant = hasRest ? open.filter(isWhole) : open;
    const closed = priced ?? (wereAllKnown && meant.length === 1 ? meant[0] : undefined);
    if (closed) reduce(closed, event);
    else if (meant.length && (wereAllKnown || prices.size === 1))
      noteUnclear(live, { event, positions: new Set(meant), wereAllKnown });
  }
}
