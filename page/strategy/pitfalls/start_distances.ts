import { CONTROLS } from '../all_controls';
import type { Strategy } from '../read_strategy';
import type { Side } from '../sides';

/** Whether the distances of a side are still those that the forms begin with, which are meant for gold. */
export function areOfGold(strategy: Strategy, side: Side): boolean {
  const isStart = (['TP', 'SL'] as const).every(
    (part) =>
      Number(strategy[`${side}${part}`]) ===
      Number(CONTROLS[`${side}${part === 'TP' ? 'TakeProfit' : 'StopLoss'}`].value),
  );
  const isUsed = side === 'buy' ? strategy.useBuyTP || strategy.useBuySL : strategy.useSellTP || strategy.useSellSL;
  return isStart && isUsed && strategy.symbol !== '' && !/XAU|GOLD/i.test(strategy.symbol);
}
