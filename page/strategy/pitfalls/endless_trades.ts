import type { Strategy } from '../read_strategy';
import type { Side } from '../sides';
import { hasCode } from '../trader_code';

/** Whether a side's trades stay open for good. Of the trader's own code nothing is certain. */
export function areEndless(strategy: Strategy, side: Side): boolean {
  const { riskManagement, tradeManagement, timeFilters, candleMonitoring } = strategy;
  const [stop, target] =
    side === 'buy'
      ? [strategy.useBuySL && strategy.buySL, strategy.useBuyTP && strategy.buyTP]
      : [strategy.useSellSL && strategy.sellSL, strategy.useSellTP && strategy.sellTP];
  const closers = [
    ...[riskManagement.maxDrawdown, riskManagement.maxDailyLoss, timeFilters.fridayClose, candleMonitoring],
    ...[tradeManagement.breakEven, tradeManagement.trailingStop],
    ...(side === 'buy' ? [tradeManagement.buyMaxHold] : []),
  ];
  return (
    !(Number(stop) > 0 || Number(target) > 0) &&
    !strategy[`${side}ExitConditions`].length &&
    !hasCode(strategy[`${side}ExitManual`], strategy.manualGlobalVars, strategy.manualPreTrade) &&
    !closers.some(({ enabled }) => enabled)
  );
}
