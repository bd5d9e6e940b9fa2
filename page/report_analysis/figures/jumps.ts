/**
 * What another stop would have made of a loss. Price can jump past a stop, as that of shares does overnight: with a stop
 * at 96, a trade from 100 ends at 90. The 6 beyond the stop are lost with any other, too.
 */
import { lostOnPrice } from '../trade';
import type { Trade } from '../types';

/** The share of its way that a trade went before a jump: 0.4 in that example, 1 without a jump and for gains. */
function shareBeforeJump(trade: Trade): number {
  const { entry_price, exit_price, due_price = exit_price } = trade;
  if (!lostOnPrice(trade) || exit_price === entry_price) return 1;
  return Math.min(1, Math.max(0, (due_price - entry_price) / (exit_price - entry_price)));
}

/** The part of a loss that a jump past the trade's own stop made. */
export const madeByJump = (trade: Trade): number => trade.price_pnl * (1 - shareBeforeJump(trade));

/** The part of a result that a trade would not have made with a stop or target at this price distance; 0 is none. */
export const madeBeyond = (trade: Trade, distance: number): number =>
  distance > 0 ? trade.price_pnl * Math.max(0, shareBeforeJump(trade) - distance / Math.abs(trade.move)) : 0;
