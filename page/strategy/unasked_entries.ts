import { gatesEntries } from './patterns';
import type { Strategy } from './read_strategy';
import type { CustomIndicatorSlot } from './records';
import { SIDES, type Side } from './sides';

const withoutComments = (code: string): string => code.replace(/\/\/.*|\/\*[\s\S]*?\*\//g, '').trim();

/** Whether an entry needs the consent of a custom indicator. */
export const decidesEntry = (slot: CustomIndicatorSlot, side: Side): boolean =>
  slot.role !== 'exit_only' && slot[`${side}Cond`] !== 'none';

/** The sides on which nothing has to happen for an entry: the Expert Advisor opens a trade whenever it can. */
export const unaskedEntries = (strategy: Strategy): Side[] =>
  SIDES.filter((side) => {
    const { dir, useCandles, candlePatterns, ciSlots } = strategy;
    const asks =
      strategy[`${side}EntryConditions`].length > 0 ||
      withoutComments(strategy[`${side}EntryManual`]) !== '' ||
      ciSlots.some((slot) => decidesEntry(slot, side)) ||
      (useCandles && candlePatterns.some(({ p }) => gatesEntries(p, side)));
    return !asks && (dir === 'BOTH' || dir === side.toUpperCase());
  });
