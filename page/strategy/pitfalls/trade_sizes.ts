import type { Strategy } from '../read_strategy';
import type { Side } from '../sides';
import { setsStop } from '../trader_code';

/** Whether the trades of a side open with a stop of the form's own. */
export const hasStop = ({ useBuySL, buySL, useSellSL, sellSL }: Strategy, side: Side): boolean =>
  side === 'buy' ? useBuySL && Number(buySL) > 0 : useSellSL && Number(sellSL) > 0;

/** Whether risk should size the trades of a side, but has no stop to be measured to: each then takes the fixed lot. */
export const isUnsized = (strategy: Strategy, side: Side): boolean =>
  strategy.riskPerTradePct > 0 && !hasStop(strategy, side) && !setsStop(strategy.manualPreTrade);

/** Whether the trades of a side take the lot of the form. */
export const takesFixedLot = (strategy: Strategy, side: Side): boolean =>
  strategy.riskPerTradePct <= 0 || isUnsized(strategy, side);

/** How far away the trades of a side have their stop; 0 where they have none, or code decides. */
export const stopOf = (strategy: Strategy, side: Side): number =>
  hasStop(strategy, side) && !setsStop(strategy.manualPreTrade) ? Number(strategy[`${side}SL`]) : 0;

/** The same, where their risk is measured to it; 0 where they take a fixed lot. */
export const sizingStop = (strategy: Strategy, side: Side): number =>
  strategy.riskPerTradePct > 0 ? stopOf(strategy, side) : 0;
