import { gatesEntries } from '../patterns';
import type { Strategy } from '../read_strategy';
import type { CustomIndicatorSlot } from '../records';
import type { Side } from '../sides';
import { hasCode } from '../trader_code';

/** Whether an entry needs the consent of a custom indicator. */
export const decidesEntry = (slot: CustomIndicatorSlot, side: Side): boolean =>
  slot.role !== 'exit_only' && slot[`${side}Cond`] !== 'none';

/** Whether nothing has to happen for an entry: the Expert Advisor opens a trade whenever it can. */
export const isUnasked = (strategy: Strategy, side: Side): boolean =>
  strategy[`${side}EntryConditions`].length === 0 &&
  !hasCode(strategy[`${side}EntryManual`]) &&
  !strategy.ciSlots.some((slot) => decidesEntry(slot, side)) &&
  !(strategy.useCandles && strategy.candlePatterns.some(({ p }) => gatesEntries(p, side)));
