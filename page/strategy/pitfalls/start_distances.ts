import { CONTROLS } from '../all_controls';
import { isMajorPair } from '../contracts';
import type { Strategy } from '../read_strategy';
import type { Side } from '../sides';
import { isGold } from '../units';
import { hasStop } from './trade_sizes';

const isStart = (strategy: Strategy, side: Side, part: 'TP' | 'SL'): boolean =>
  Number(strategy[`${side}${part}`]) === Number(CONTROLS[`${side}${part === 'TP' ? 'TakeProfit' : 'StopLoss'}`].value);

/** Whether the distances of a side are still those that the forms begin with, which are meant for gold. */
export function areOfGold(strategy: Strategy, side: Side): boolean {
  const isUsed = side === 'buy' ? strategy.useBuyTP || strategy.useBuySL : strategy.useSellTP || strategy.useSellSL;
  return (
    isStart(strategy, side, 'TP') &&
    isStart(strategy, side, 'SL') &&
    isUsed &&
    strategy.symbol !== '' &&
    !isGold(strategy.symbol)
  );
}

/** Whether the stop of a side is one of them. On other symbols than the large pairs 1600 can be meant. */
export const hasStopOfGold = (strategy: Strategy, side: Side): boolean =>
  isMajorPair(strategy.symbol) && hasStop(strategy, side) && isStart(strategy, side, 'SL');

/** Whether the stop alone is left of them: who sets the target, which comes first, easily forgets it. */
export const isStopOfGold = (strategy: Strategy, side: Side): boolean =>
  hasStopOfGold(strategy, side) && !areOfGold(strategy, side);
