/**
 * "Close By" closes two positions by each other, the larger one in part. Its order has a deal for each of them, and so
 * has both bought and sold.
 */
import type { LiveState, Position, TradeEvent } from '../state';
import { areAllKnown } from './account';
import { openAgainst, takeStated } from './outside_deals';
import { closePosition, roundLots, sameLots } from './position';

/**
 * The position that one of the deals has closed. The deals have the prices at which the two positions were opened, or
 * both have one of these prices.
 */
function findClosed(live: LiveState, event: TradeEvent, prices: readonly number[]): Position | undefined {
  const { account, lots } = event.info;
  const open = openAgainst(live, event, false).filter((position) => position.open);
  const alike = open.filter(({ entry }) => prices.includes(entry));
  const isOnlyOne = open.length === 1 && areAllKnown(live, event, account);
  return alike.find((position) => sameLots(position.lots, lots)) ?? alike[0] ?? (isOnlyOne ? open[0] : undefined);
}

export function closeByEachOther(live: LiveState, deals: readonly TradeEvent[]): void {
  const prices = deals.map(({ info }) => info.price);
  for (const event of deals) {
    const { t, info } = event;
    const position = takeStated(live, event) ? undefined : findClosed(live, event, prices);
    if (!position) continue;
    // No price tells what each of the two has gained.
    if (sameLots(position.lots, info.lots)) closePosition(position, { t }, 0, 'closed by an opposite position');
    else position.lots = roundLots(position.lots - info.lots);
  }
}
