const limits = (side: string) => ({
  [`use${side}TP`]: `Places the take profit with each ${side.toUpperCase()} trade. Off: only exit conditions and moved stops end it in profit. Grid levels have targets of their own.`,
  [`use${side}SL`]: `Places the stop loss with each ${side.toUpperCase()} trade. Off: nothing limits its loss, and sizing by risk falls back to the fixed lot size.`,
});

const distances = {
  TakeProfit:
    'From the entry to the target, in the unit beside it. Further away wins more per trade and is reached less often. 0 places none.',
  StopLoss:
    'From the entry to the stop, in the unit beside it. Wider is hit less often; sized by risk, the lot shrinks with it. 0 places none.',
};

export const basic: Record<string, string> = {
  eaSlug:
    'Stands in the comment of every trade, so that you can tell them apart in reports. Required: 1 to 8 letters, digits or underscores.',
  symbol:
    'The EA trades this symbol, whatever chart it runs on. Write it exactly as your broker does, with any suffix: XAUUSD.a, not XAUUSD.',
  lotSize:
    'Volume of each trade in lots. While trades are sized by risk, it serves only those without a stop loss. Twice the lots lose twice as much.',
  riskPerTradePct:
    'Percent of the account’s equity that a trade loses at its stop. A wider stop gets a smaller lot. 2 loses and wins twice as much as 1.',
  magicNumber:
    'Marks the EA’s trades as its own. Each build gets a new one. For a source that you compile yourself, set another one in each EA.',
  tradeDirection:
    'The side on which the EA enters by its conditions. With one side only, hedges may still open on the other.',
  buyTakeProfit: distances.TakeProfit,
  buyStopLoss: distances.StopLoss,
  sellTakeProfit: distances.TakeProfit,
  sellStopLoss: distances.StopLoss,
  ...limits('Buy'),
  ...limits('Sell'),
};
