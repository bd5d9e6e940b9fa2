import type { Strategy } from '../read_strategy';
import type { Side } from '../sides';
import { withoutComments } from '../trader_code';

/** Code that runs before each order may give it a stop. */
const setsStop = (code: string): boolean => /\bsl\s*[-+*/]?=(?!=)/.test(withoutComments(code));

/** Whether risk should size the trades of a side, but has no stop to be measured to: each then takes the fixed lot. */
export function isUnsized(strategy: Strategy, side: Side): boolean {
  const { riskPerTradePct, useBuySL, buySL, useSellSL, sellSL, manualPreTrade } = strategy;
  const hasStop = side === 'buy' ? useBuySL && Number(buySL) > 0 : useSellSL && Number(sellSL) > 0;
  return riskPerTradePct > 0 && !hasStop && !setsStop(manualPreTrade);
}
