/** Tips for the inputs of the scalper v5. In a quiet market it shortens many of these distances by itself. */
export const VRAX_TIPS: Record<string, string> = {
  RiskPercent:
    'Percent of the equity that a stopped buy loses. Twice the percent, twice the swings. 0 trades the fixed lot instead.',
  FixedLotSize: 'Lots of a trade on an account of the size below. Smaller accounts trade less, larger ones more.',
  RiskRefEquity:
    'Equity for which the fixed lot is meant; it grows and shrinks with the account. 0 always trades the same lot.',
  MaxPositionsPerSide:
    'Trades that may be open on one side. 2 lets a signal’s second trade open; together they risk twice the percent.',
  BuySL_Width:
    'Distance of a buy’s stop, in dollars of gold. Wider is hit less often and makes the lot smaller, on both sides. 0 sets none and trades the fixed lot.',
  SellSL_Width:
    'Distance of a sell’s stop, in dollars of gold. The lot comes from the buy stop, so wider makes a lost sell dearer.',
  SellTP_Width: 'Distance of a sell’s target, in dollars of gold. 0 sets none: the trailing stop takes the profit.',
  MaxDDFromPeakPct:
    'Fall from the highest equity, in percent, that closes all trades and stops the engine. Lower is reached by ordinary losing runs, 0 at once.',
  UseConsecLossPause:
    'Stops entries, and closing by signal, for a while after several losses in a row. Stops and trail go on.',
  ConsecLossLimit: 'Losses in a row that start the pause. Fewer pause more often and miss more good trades.',
  ConsecLossPauseMin: 'Minutes of that pause. Longer stays out of a bad phase, and out of its end.',
  M5_MACD_Fast:
    'M5 bars of the fast average. Fewer turn earlier, and more often for nothing. Keep it below the slow one.',
  M5_MACD_Slow: 'M5 bars of the slow average. More wait for larger moves.',
  M5_MACD_Signal: 'M5 bars of the line that MACD must lie beyond. More give fewer changes of side.',
  M5_Stoch_K: 'M5 bars of the range in which price is placed. More react later and less often.',
  M5_Stoch_D: 'M5 bars over which its signal line is averaged. More give fewer and later entries.',
  M5_Stoch_Slowing: 'M5 bars over which the stochastic itself is smoothed. More skip short spikes.',
  H1_MACD_Fast: 'H1 bars of the fast average. Fewer notice a change of the hourly trend sooner, and false ones too.',
  H1_MACD_Slow: 'H1 bars of the slow average. More keep trades on the side of the longer trend.',
  H1_MACD_Signal:
    'H1 bars of the line that tells when the other side is admitted. More admit it for longer moves only.',
  H1_MACD_Threshold:
    'Lead over that line, in dollars of gold, that admits trades against the hourly trend. Higher admits fewer.',
  Inp_DIP_On:
    'Adds a smaller trade once a fresh one has gone against you. It wins more if price turns back and loses more if not.',
  Inp_DIP_Pts:
    'How far price must go against the trade, in points: 300 are $3.00 on gold with two decimals. More add less often, at better prices.',
  Inp_DIP_Min: 'Minutes after the entry in which it may be added. More add to trades that have been losing for longer.',
  Inp_DIP_LotFactor:
    'Lot of the added trade, as a share of the first: 0.5 is half. A common stop then costs half as much again.',
  Inp_DIP_GV_Window: 'Latest added trades whose results are summed up. More react later to a bad run. 0 = off.',
  Inp_DIP_GV_Trip:
    'Loss of these trades together, in stops, from which they use the smallest lot until they earn again. Lower acts sooner.',
  UseMaxHold:
    'Closes a trade that is old and deep in loss, before its stop. It needs a stop wider than the loss below.',
  MaxHoldMinutes:
    'Minutes after which such a trade may be closed: 1490 are about a day. Fewer give up more that would recover.',
  MaxHoldLossWidth: 'Loss that it must exceed, in dollars of gold. Lower closes more trades, with smaller losses.',
  MAEAbortWidth:
    'Loss, in dollars of gold, that closes a trade at any age. Lower saves more and gives up more that would recover. 0 = off.',
  UseTrailingStop: 'Lets the stop follow price, never back. It keeps gains and closes trades on short setbacks.',
  TrailingActivatePts:
    'Gain in points from which the stop follows: 100 are $1.00 on gold with two decimals. Lower ends more trades with a small win.',
  TrailingDistancePts:
    'Points between price and the stop that follows. Fewer keep more of a gain and close on smaller setbacks.',
  EnableDailyLossLimit:
    'Ends entries, and closing by signal, for the day once closed trades have lost the amount below. Open ones keep their stops.',
  MaxDailyLossUSD:
    'That loss, in the account’s currency; open losses do not count. Lower ends more days that would recover, 0 forbids every trade.',
  Inp_XC_D_On:
    'Closes a buy that is deep in loss when M15 volume peaks: often a further fall begins. Some would have turned.',
  Inp_XC_F_On:
    'Closes a losing sell when price lies unusually far below the day’s open, where it often rebounds. Some would have won.',
  MaxSpreadPctOfStop:
    'Spread, in percent of the stop, above which no trade opens. Lower saves costs and misses trades around news.',
  HaltAfterRejects:
    'Orders that the broker refuses in a row until the engine stops sending any. Fewer stop it sooner, also by mistake.',
  W4_StrictSymbolGuard:
    'Refuses to trade anything but gold: every distance here is in dollars of its price. Leave it on.',
  W4_MaxStopPctOfPrice:
    'Refuses stops further away than this share of the price, in percent: they would be typing errors.',
  EnableTimeFilters:
    'No entries in the first hour after New York opens, on Thursdays in the first four. Off adds trades in wild hours.',
  NYSessionHour:
    'Hour at which New York opens, by your broker’s server. Check it when summer time changes: the pause begins here.',
  NYSessionMinute: 'Minute of that hour. New York’s stock exchange opens at half past.',
  UseADXSellGate: 'Sells only while H1 trends. Fewer sells, outside the engine’s certified configuration.',
  ADXSellGate_Period: 'H1 bars of that trend strength. More react later.',
  ADXSellGate_MinLevel: 'ADX on H1 that a sell needs. Higher leaves fewer sells.',
  UseATRSellGate:
    'Sells only while H1 moves about as much as usual, or more. Fewer sells, outside the certified configuration.',
  ATRSellGate_Period: 'H1 bars that tell how much the market moves now. Fewer follow it more closely.',
  ATRSellGate_SMAPeriod: 'H1 bars that tell how much it usually moves. More compare with a longer past.',
  ATRSellGate_MinRatio: 'Movement that a sell needs, as a share of the usual: 0.80 is 80%. Higher leaves fewer sells.',

  // Entry vetoes
  Inp_QuietGateBP:
    'No buys while the last 20 M5 closes vary by less than this, in basis points: 10 is 0.10% of price. Higher trades less. 0 = off.',
  Inp_SellExhaustN:
    'No sells while price is further below its M15 average than at any time in this many M15 bars: the fall is stretched. Fewer bars refuse more sells. 0 = off.',
  Inp_LLDojiBodyPct:
    'No entries after an undecided M30 bar. This is the largest body, in percent of the bar’s range, that counts as undecided. Higher refuses more entries. 0 = off.',
  Inp_LLDojiWickPct:
    'Both wicks of that M30 bar must reach this share of its range, in percent. Higher finds fewer undecided bars and so refuses fewer entries.',
  Inp_XG_SellMinStochM5:
    'Gate A refuses sells while its M5 stochastic is at or below this value, from 0 to 100. Higher avoids more oversold sells and costs trades. 0 = off.',
  Inp_XG_BuyMaxStochM5:
    'Gate A refuses buys while its M5 stochastic is at or above this value, from 0 to 100. Lower avoids more overbought buys and costs trades. 0 = off.',
  Inp_XG_StochK:
    'Bars of high and low that gate A’s stochastic looks at. More bars make it reach its extremes less often.',
  Inp_XG_StochD:
    'Bars over which gate A’s signal line is averaged. The gate reads %K alone, so moving this changes no trade.',
  Inp_XG_StochSlow: 'Bars over which gate A’s %K is smoothed. More bars react later and skip short spikes.',
  Inp_XG_SellMinStochB:
    'Gate B refuses sells while its M5 stochastic, 0 to 100, is at or below this. Higher avoids more oversold sells and costs trades. 0 = off.',
  Inp_XG_BuyMaxStochB:
    'Gate B refuses buys while its M5 stochastic, 0 to 100, is at or above this. Lower avoids more overbought buys and costs trades. 0 = off.',
  Inp_XG_StochK_B:
    'Bars of high and low that gate B’s stochastic looks at. More bars make it reach its extremes less often.',
  Inp_XG_StochD_B:
    'Bars over which gate B’s signal line is averaged. The gate reads %K alone, so moving this changes no trade.',
  Inp_XG_StochSlow_B: 'Bars over which gate B’s %K is smoothed. More bars react later and skip short spikes.',
  Inp_XG_BuyMaxMDI_H1:
    'No buys while the H1 −DI is at or below this value: with no sellers left, a rise is usually late. Higher refuses more buys. 0 = off.',
  Inp_XG_BuyMaxSwingM5:
    'No buys once the M5 close is this many ATR above the last swing point. Lower refuses buys earlier in a rise. 0 = off.',
  Inp_XG_BuyMaxFishM15:
    'No buys while the M15 Fisher transform is at or above this value, a rare upper extreme. Lower refuses more buys. 0 = off.',
  Inp_XG_SellMinDeMM5:
    'No sells while the M5 DeMarker, from 0 to 1, is at or below this value. Higher refuses more sells at the bottom of a move. 0 = off.',
  Inp_XG_SellMinRSIM15:
    'No sells while the M15 RSI, from 0 to 100, is at or below this value. Higher refuses more sells at the bottom of a move. 0 = off.',
  Inp_XG_SellMinDeMH1:
    'No sells while the H1 DeMarker, from 0 to 1, is at or below this value. Higher refuses more sells at the bottom of a long fall. 0 = off.',
};
