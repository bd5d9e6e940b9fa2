/** A hedge of one side protects losing trades of the other. */
const hedge = (side: 'buy' | 'sell'): Record<string, string> => {
  const [own, losing] = side === 'buy' ? ['BUY', 'SELL'] : ['SELL', 'BUY'];
  return {
    [`${side}HedgeLossMode`]: `What has to reach the trigger: the loss of one ${losing} trade, or that of all ${losing} trades together, which then share one hedge.`,
    [`${side}HedgeTriggerLoss`]: `Loss of ${losing} trades, in the account’s currency, at which a ${own} hedge opens. Lower hedges sooner, also trades that would have recovered.`,
    [`${side}HedgeExitOriginalClose`]: `Closes a ${own} hedge once the ${losing} trade that it protects is closed. It does not close a hedge that ${losing} trades share.`,
    [`${side}HedgeExitFixedProfit`]: `Closes a ${own} hedge once it has earned the amount below. The trade that it protected can then lose freely again.`,
    [`${side}HedgeExitProfitPercent`]: `Closes a ${own} hedge at a profit in percent of its lots times its price, not of your account.`,
    [`${side}HedgeExitIndicatorReversal`]: `Closes a ${own} hedge when the indicators chosen below say so and it has earned the minimum.`,
    [`${side}HedgeExitTimeLimit`]: `Would close a ${own} hedge after a certain time.`,
    [`${side}HedgeTimeLimitHours`]: 'Hours after which the hedge would close.',
    [`${side}HedgeTimeLimitMinutes`]: 'Minutes that would be added to the hours.',
    [`${side}HedgeTimeLimitAction`]: 'Whether the hedge would close in any case, only in profit or only in loss.',
    [`${side}HedgeExitMinProfitFixed`]:
      'Profit in the account’s currency at which the hedge closes. Higher keeps it longer; 0 closes it as soon as it no longer loses.',
    [`${side}HedgeExitMinProfitPips`]: 'The same profit as a distance.',
    [`${side}HedgeExitProfitPercentValue`]:
      'Percent of lots times price: for 0.10 lots of gold at 2,000, 1.0 means 2 in the account’s currency. Higher keeps the hedge longer.',
    [`${side}HedgeExitStrategyType`]:
      'Simple asks one indicator with its usual settings on the chart’s timeframe. Advanced asks conditions that you add.',
    [`${side}HedgeExitIndicator`]: `The sign on closed bars of the chart’s timeframe that lets a ${own} hedge go. A cross comes later than a level.`,
    [`${side}HedgeExitMinProfit`]:
      'Profit in the account’s currency that a hedge needs before indicators may close it. 0 only keeps them from closing it in loss.',
  };
};

export const hedging: Record<string, string> = {
  enableHedging:
    'Opens a trade the other way when trades lose too much. At equal size the loss stops growing, but so does any recovery; the spread is paid again.',
  hedgingMethod:
    '{label Indicator Reversal} asks no indicator: it hedges at half the trigger loss of {label Fixed Loss Amount}, if the other side has entry conditions.',
  ...hedge('buy'),
  ...hedge('sell'),
  buyHedgeLotSize: 'Volume of a hedge in percent of what it protects.',
  sellHedgeLotSize:
    'Volume of every hedge, BUY too, in percent of the trades that it protects. 100 holds their loss where it is; less lets it grow on.',
  buyHedgeIndicator: 'Would choose when a losing BUY is hedged.',
  sellHedgeIndicator: 'Would choose when a losing SELL is hedged.',
  hedgeIncludeGrid:
    'On: a grid level that loses the trigger amount can be hedged as well. Only one hedge is open at a time unless you raise the input {input ea MaxHedgeTrades | Most hedges}.',
  hedgeIncludeGridInCumulative:
    'For cumulative loss: counts grid levels in the loss and in the hedge’s size. On hedges sooner and with a larger lot.',
  enableHedgeExit:
    'Closes hedges by the rules below, and each that loses 5 times the trigger of the other side’s hedges. Off: hedges run until their stop.',
};
