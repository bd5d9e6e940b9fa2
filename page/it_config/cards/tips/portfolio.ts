/** Tips for the inputs of the portfolio engines v6 and v7. Their books share tips: `Bk3_BuySL` is listed as `BuySL`. */
export const PORTFOLIO_TIPS: Record<string, string> = {
  // Sizing
  TradeSymbolInp:
    'The symbol to trade. Empty takes that of the chart, which suits any broker’s gold chart. An unknown name leaves the engine without trades.',
  LotSize:
    'Lots per trade of books whose risk percent is 0; the others size each trade by its stop. Twice the lot doubles gains and losses.',
  RiskPerTradePct:
    'One risk percent for all books. −1 lets every book keep its own, 0 sends them all to the fixed lot. Higher loses and wins more in each.',
  BookBaseEquity:
    'Money from which each book starts to compute its risk. 0 takes the balance at the start. More than you have risks more than the percent says.',
  SlippagePoints:
    'How far, in points, price may move between the order and its fill. Higher misses fewer entries and accepts worse prices.',

  // Account guard
  MaxDDGuardPct:
    'Fall from the highest equity, in percent, just above which all trades close until you restart the engine. Lower stops sooner. 0 = off.',
  GuardBufferFrac:
    'Part of the way down to the floor on which trades shrink: 0.5 starts halfway. Higher brakes earlier; 0 trades full size down to it.',
  GuardProbeFrac:
    'The smallest size just above the floor, as a share of the normal size. Higher recovers faster after a drawdown and spends the rest of the room faster too.',
  GuardFlattenMarginPct:
    'Trades close this far above the floor, in percent of the highest equity. More leaves room for slippage and stops a little earlier.',
  GuardRearmHystPct:
    'If equity recovers after such a stop, entries resume this far above the closing level, in percent of its peak. Higher stays out longer.',
  WarmupStartFrac:
    'Size of trades, as a share of the usual, until the account has earned its cushion. Lower protects a new account and earns less. 1 = full.',
  WarmupCushionPct:
    'The profit, in percent of the starting balance, at which trades reach full size. Higher protects the account for longer and costs profit meanwhile.',

  // Output and symbol
  StrictSymbolGuard:
    'Refuses to trade any symbol but gold, for which all distances were chosen. Switch it off only if your broker’s gold symbol is not recognised.',
  ShowStatus:
    'Shows books, governor and last refusals on the chart. It changes no trade; off saves a little work on a slow computer.',
  TradeCommentTag:
    'Text that the engine puts into the comment of its trades, so that you find them in reports. Keep it short: brokers cut long comments. Empty adds nothing.',

  // Bands of each book
  GOV_BandsOn:
    'Lets each book trade smaller, and then pause, when it loses on its own. Off keeps a failing book at full size until the account’s guard acts.',
  GOV_ReducePct:
    'Fall of a book below its own highest equity, in percent, from which it trades smaller until a new high. Lower saves more and earns less.',
  GOV_HaltPct:
    'Fall of a book below its own peak, in percent, that stops its entries until two paper trades in a row win. Lower stops sooner.',
  GOV_ReduceFrac:
    'Size of a reduced book, as a share of its normal size. Lower cuts the loss of a bad phase and slows the way back.',

  // Entry rows that were added to single books
  C2_S6_AroonDn_On:
    'S6-BUYx buys only while the last low on M30 is not fresh, by its Aroon Down limit. Off adds trades, more of them against a fall.',
  C2_S6_AroonDn_Max:
    'The limit for that line, from 0 to 100. Lower asks for an older low and leaves fewer, calmer entries; 100 refuses almost nothing.',
  C2_S4_MACD_On:
    'S4-BUY buys only while the M30 MACD is above its signal line. Off also lets it buy while momentum fades.',
  C2_S2Sell_STH1_On: 'S2-BOTH sells only while the H1 SuperTrend points down. Off adds sells against the hourly trend.',
  C2_S2Buy_RVIH1_On:
    'S2-BOTH buys only while the H1 relative vigor index is above its limit. Off adds buys into weak hours.',
  C2_S2Buy_RVIH1_Min:
    'The limit for that index, which moves around 0. Higher asks for more strength and leaves fewer buys.',
  Adopt_On:
    'Master switch of the rows that tests added to single books, such as the +DI limits below it. Off returns to the older, looser entries.',
  A_S5_PlusDIMax_M30:
    'S5-BUY buys only while the M30 +DI is below this value. Lower skips buys late in a rise; too low skips the strong rises as well.',
  A_P1S1_PlusDIMax_H1:
    'P1S1-BUY buys only while the H1 +DI is below this value. Lower skips buys late in a rise; too low skips the strong rises as well.',

  // Guards against entries at an extreme
  XG_On:
    'Master switch of the checks that refuse an entry at the end of a move. Off brings more trades, the extra ones at worse prices.',
  XG_S2Buy_SwingMax_H1:
    'S2-BOTH buys only while the H1 close is less than this many ATR above the last swing point. Lower refuses buys earlier in a rise.',
  XG_S2Sell_FisherMin_M30:
    'S2-BOTH sells only while the M30 Fisher transform is above this value. Closer to 0 refuses sells earlier in a fall.',
  XG_P1S2_PlusDIMin_M30:
    'P1S2-SELL sells only while the M30 +DI is above this value: with no buyers left, a fall is usually over. Higher refuses more sells.',
  XG_P1S3_StochMin_M5:
    'Sells of P1S3-SELL need an M5 stochastic above this value. That book is not among the eight of this engine, so the value changes nothing today.',
  XG_P1S4_MinusDIMax_M5:
    'Sells of P1S4-SELL need an M5 −DI below this value. That book is not among the eight of this engine, so the value changes nothing today.',
  XG_SwingPeriod:
    'Bars of the ATR with which swing points are measured. Longer gives steadier distances that follow a change of volatility later.',
  XG_SwingZk:
    'How far price must turn, in ATR, before a high or low counts as a swing point. Higher keeps only the large swings, so distances grow and more buys are refused.',
  XG_SwingLookback:
    'Bars of history in which swing points are looked for. Too few may find none after the start; more only cost time while the engine loads.',

  // Overbought and oversold zones
  XZ_On: 'No entry while the M5 chart is already overstretched in its direction. Off adds trades at exhausted prices.',
  XZ_S2Sell_On:
    'Applies the sell levels to S2-BOTH. Off lets it sell into an oversold market: more trades, with more rebounds against them.',
  XZ_P1S2_On:
    'Applies the sell levels to P1S2-SELL. Off lets it sell into an oversold market: more trades, with more rebounds against them.',
  XZ_P1S3_On:
    'Applies the sell levels to P1S3-SELL. That book is not among the eight of this engine, so the switch changes nothing today.',
  XZ_P1S4_On:
    'Applies the sell levels to P1S4-SELL. That book is not among the eight of this engine, so the switch changes nothing today.',
  XZ_P1S1Buy_On:
    'Applies the buy levels to P1S1-BUY. Off lets it buy into an overbought market: more trades, with more setbacks against them.',
  XZ_SellRSI_On:
    'Counts the RSI among the sell levels. Off leaves Williams %R and stochastic, which refuse fewer sells.',
  XZ_SellWPR_M5:
    'No sells while the M5 Williams %R is at or below this value (−100 is the lowest). Closer to 0 refuses more sells.',
  XZ_SellStoch_M5:
    'No sells while the M5 stochastic is at or below this value. Higher refuses more sells; 0 refuses almost none.',
  XZ_SellRSI_M5:
    'No sells while the M5 RSI is at or below this value. Higher refuses more sells; 0 refuses almost none.',
  XZ_BuyRSI_M5: 'No buys while the M5 RSI is at or above this value. Lower refuses more buys; 100 refuses almost none.',
  XZ_BuyStoch_M5:
    'No buys while the M5 stochastic is at or above this value. Lower refuses more buys; 100 refuses almost none.',
  XZ_BuyWPR_M5:
    'No buys while the M5 Williams %R is at or above this value (0 is the highest). Further from 0 refuses more buys.',

  // Execution
  SmartExitST_On:
    'Closes a trade when a higher timeframe’s SuperTrend turns against it. Saves part of the stop, and gives up trades that would have come back.',
  S2BuyRevExit_On:
    'Closes the buys of S2-BOTH when their entry signal turns round. Ships off: in a nervous market it closes many trades that would have reached their target.',
  FillAnchor_On:
    'Measures stop and target from the price that you really got, not from the signal’s price. Off makes the risk of a trade vary with its slippage.',
  P1WickGate_On:
    'Refuses an entry of the P1 books right after a bar with a very long wick, when price has just been rejected. Off trades through such spikes.',
  P1WickGate_Pts:
    'The wick, in points, from which that entry is refused. Lower refuses more entries, also in ordinary trading.',
  QuoteGuard_On: 'Trades only on fresh and plausible prices. Off risks entries on a frozen or broken feed.',
  QuoteGuard_MaxAgeSec:
    'Seconds without a new price after which the quote counts as stale and entries wait. Lower is stricter and may pause the engine in quiet hours.',
  QuoteGuard_MaxDevPts:
    'A jump from one price to the next of more than this many points is not traded. Lower refuses more bad prices, and real news moves with them.',
  EntryMaxSpreadPts:
    'No entries while the spread is above this many points. Lower saves costs and misses trades around news and the daily break. 0 accepts any spread.',
  OpenSL_On:
    'Takes stops off across the daily break, when the spread alone could hit them. A real move in between can cost more than the stop.',
  OpenSL_MaxSpreadPts:
    'The stops go back once the spread is at or below this many points. Lower waits for a calmer market and leaves trades without a stop for longer.',

  // Book set and gates of the P1 books
  V6_FourBooks_On:
    'Trades only the four books S2-BOTH, S4-BUY, S5-BUY and S6-BUYx. Fewer trades and less risk at once, but the results lean on fewer strategies.',
  P1G_S1_On:
    'P1S1-BUY buys only while the H1 CCI is above its limit. Off adds buys without hourly strength behind them.',
  P1G_S2_On:
    'P1S2-SELL sells only while the H1 −DI is below its limit. Off adds sells late in a fall, where rebounds start.',
  P1G_S3_On:
    'Entry gate of P1S3-SELL. That book is not among the eight of this engine, so the switch changes nothing today.',
  P1G_S4_On:
    'Entry gate of P1S4-SELL. That book is not among the eight of this engine, so the switch changes nothing today.',
  P1G_S1_CCI_H1_Min:
    'The H1 CCI that a buy of P1S1-BUY needs. Higher waits for a stronger hour: fewer buys, later in the move.',
  P1G_S2_MinusDI_Max:
    'The H1 −DI up to which P1S2-SELL may sell. Lower leaves only sells early in a fall: fewer trades, and fewer that meet a rebound.',
  P1G_S3_ADX_H1_Min:
    'The H1 ADX that a sell of P1S3-SELL needs. That book is not among the eight of this engine, so the value changes nothing today.',
  P1G_S4_ADX_H1_Min:
    'The H1 ADX that a sell of P1S4-SELL needs. That book is not among the eight of this engine, so the value changes nothing today.',

  // The mirrored sell books
  SMirror_S4TrailArmFrac:
    'S4-SELLm’s stop starts to follow price at this share of the way to the target. Lower locks profit sooner and closes more trades early.',
  SMirror_S6RiskPct:
    'Share of the book’s equity, in percent, that S6-SELLm loses when its stop is hit. Profits and losses grow alike with it. 0 trades the fixed lot.',
  SMirror_SL:
    'Stop of S6-SELLm in points. Wider is hit less often; the lot shrinks with it, so the money at risk stays the same.',
  SMirror_TP:
    'Target of S6-SELLm in points. Further away wins more per trade and is reached less often. Its break-even and trail move with it.',

  // Fields of every book
  RiskPct:
    'Percent of the book’s equity that a stopped trade loses: less for a lone signal, more for a shared one. Books add up. 0 = fixed lot.',
  BuySL:
    'Stop of buys in points. Wider is hit less often; the lot shrinks with it, so the money at risk stays the same.',
  BuyTP:
    'Target of buys in points. Further away wins more per trade and is reached less often. Where Sentrel manages the book, its break-even and trail move along.',
  SellSL:
    'Stop of sells in points. Wider is hit less often; the lot shrinks with it, so the money at risk stays the same.',
  SellTP:
    'Target of sells in points. Further away wins more per trade and is reached less often. Where Sentrel manages the book, its break-even and trail move along.',
  Sentrel_On:
    'Lets Sentrel move this book’s stops: first to break-even, then behind the market. Off leaves them to the older break-even and trail, most of which ship off.',
  Sentrel_BEArmFrac:
    'The stop moves to break-even once the trade has covered this share of the way to its target. Lower protects sooner and ends more trades at about zero.',
  Sentrel_BEOffFrac:
    'How far beyond the entry the break-even stop stands, as a share of the target distance. Higher secures more and is hit more easily.',
  Sentrel_TrailMode:
    'What the stop follows: 1 SuperTrend, 2 a Chandelier stop, 3 the last swing. 0 leaves it at break-even, which gives back more of a gain.',
  Sentrel_TrailTF:
    'The chart on which that line is drawn. A higher timeframe gives trades more room and gives back more profit at the end.',
  Sentrel_TrailArmFrac:
    'The stop starts to follow once the trade has covered this share of the way to its target. 0 follows at once, which closes many trades early.',
  Sentrel_Period:
    'Bars behind that line. For a Chandelier stop more keep it closer after a setback and end more trades. SuperTrend ignores them.',
  Sentrel_Mult:
    'Distance of the Chandelier stop, or size of a swing, in ATR. Higher survives larger setbacks and gives back more. SuperTrend ignores it.',
  Sentrel_BufPts:
    'Points added between the line and the stop. More survives a short touch of the line and costs that much on a real reversal.',
  BEOn: 'The older break-even, for books without Sentrel: moves the stop to the entry after a gain in points. More trades end at about zero.',
  BEArm:
    'The gain in points at which the stop moves to break-even. Keep it below the target: a value beyond it never acts.',
  BEOffset:
    'How many points beyond the entry the break-even stop stands. Enough to cover costs; more is hit more easily.',
  TSOn: 'The older trail, for books without Sentrel: the stop follows price at a distance in points. Keeps gains and ends trades on setbacks.',
  TSArm:
    'The gain in points at which the stop starts to follow. Keep it below the target: a value beyond it never acts.',
  TSDist:
    'Points between price and the stop that follows. Smaller locks more profit and closes more trades on a short setback.',
  MaxHoldOn:
    'Closes a buy that still loses after its maximum time; never a sell. Frees the account, and gives up those that would have recovered.',
  MaxHoldMin: 'That maximum time, in minutes. Shorter cuts losers sooner and more of the late winners with them.',
  ExitGraceSec:
    'Seconds after the entry in which exit signals are ignored; stops always work. Longer avoids being shaken out at once and reacts later to a bad entry.',
  ExitBypassPct:
    'A trade that has lost this percent of its stop leaves on an exit signal even during that time. Lower reacts sooner; 0 never does.',
  SLCooldownMin:
    'Minutes without entries on a side whose trades were stopped in a row. Longer avoids a move that runs on, and good entries too. 0 = off.',
  SLCooldownStrikes:
    'Stopped trades in a row on one side that start this pause. 1 pauses after each; higher loses more in long losing runs.',
  PosPerSide:
    'How many trades the book may hold on one side at once. Each of them risks the full percent, so 2 doubles the possible loss.',
};
