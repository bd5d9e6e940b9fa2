/**
 * Tips for the inputs of the trend followers v3 and v4. Timeframes share tips: `Inp_Trail_M5` is listed as
 * `Inp_Trail_TF`, and "{tf}" in the text becomes M5.
 */
export const TREND_TIPS: Record<string, string> = {
  // Governor
  Inp_GOV_ReducePct:
    'Fall from the highest equity, in percent, from which new trades are smaller. Lower saves more in a bad phase and earns less after it.',
  Inp_GOV_HaltPct:
    'Fall from the highest equity, in percent, from which trades are made on paper only, until these have recovered. Lower stops sooner.',
  Inp_GOV_ReduceMult:
    'Size of the smaller trades: 0.5 is half the usual lot. Lower loses less, and takes longer to win back.',
  Inp_GOV_MinHaltHours:
    'Hours that a halt lasts at least, however well paper trades do. Longer waits out more of a bad phase.',
  Inp_GOV_TF_LossRun:
    'Losses in a row after which a book trades on paper only; the other books go on. Fewer also halt books in ordinary losing runs; 0 does so after every trade.',
  Inp_GOV_ReengageFrac:
    'Share of their deepest loss that paper trades must win back before real ones return. Higher returns later, and more seldom in vain.',
  Inp_GOV_MaxDD_Enable:
    'Closes all trades at the drawdown below and stops the engine for good. Off: nothing limits what the account can lose.',
  Inp_GOV_MaxDD_Pct:
    'Fall from the highest equity, in percent, that ends trading. Lower saves more money and is reached by ordinary losing runs.',
  Inp_GOV_UnpinMode:
    'When full size returns after a halt: once equity has risen by a percentage, or once closed trades reach a new high since then.',
  Inp_GOV_UnpinPnl:
    'Profit since the restart, in the account’s currency, that this new high needs. More keeps trades small for longer.',
  Inp_GOV_Cooloff_Enable: 'Adds a waiting time after each halt. Off returns as soon as paper trades have recovered.',
  Inp_GOV_ShadowMinN: 'Paper trades that a halt needs at least. More prove a recovery better and miss more of it.',
  Inp_GOV_HaltAnchor:
    'Counts the halt’s drawdown from the highest equity ever, or anew from each restart, which lets the account lose in steps.',
  Inp_GOV_HaltStepPct:
    'Percent by which each restart moves the next halt further down, until a new high. Lower halts again sooner after a failed restart.',
  Inp_GOV_ReengageNonNeg:
    'Lets trading return only once paper trades have earned the profit below. Off returns sooner, after smaller recoveries.',
  Inp_GOV_ReengageMinR: 'That paper profit, in stops: 6 is six times what a trade risks. Higher returns later.',
  Inp_GOV_ShadowReal:
    'Charges paper trades with spread and slippage like real ones. Off makes them look better and ends halts too early.',

  // Risk
  Inp_V3_RK_RiskPct:
    'Percent of the equity that a trade loses at its stop. Every open trade of every book risks as much. Twice the percent, twice the swings.',
  Inp_V3_RK_MinRR:
    'Way to the target, in stops, that a trade needs to be entered. Higher refuses more trades and leaves those with further targets.',
  Inp_V3_RK_MinSL_ATR:
    'Nearest stop, in ATR, the usual size of a bar. Higher is hit less often by noise, and trades smaller lots.',
  Inp_V3_RK_MaxSL_ATR:
    'Furthest stop, in ATR. A price zone beyond it does not protect the trade. Lower refuses more entries.',
  Inp_V3_RK_AtrSL_ATR:
    'Distance of the stop, in ATR, when no price zone lies behind the entry. Wider is hit less often, with smaller lots.',
  Inp_V3_RK_TpR:
    'Distance of the target, in stops, when no price zone lies ahead. Further away wins more and less often.',
  Inp_V3_EN_CooldownBars:
    'Bars of its own timeframe that a book waits after an entry: 3 are 15 minutes on M5, 12 hours on H4. More trade less.',
  Inp_V3_EN_MaxPerTF:
    'Trades that one book may hold at once. Each risks the full percent, so 2 can lose twice as much together.',
  Inp_V3_EN_MaxSpread:
    'Spread in points above which no book enters. Lower saves costs and misses trades around news. 0 accepts any.',

  // Engine and telemetry
  Inp_AI_Deviation:
    'How far, in points, a fill may be off the price asked for. Fewer refuse more orders in fast markets.',
  Inp_SQZ_RollGuard_From:
    'Server time, HH:MM, from which no book enters around the daily break, when spreads are wide.',
  Inp_SQZ_RollGuard_To: 'Server time, HH:MM, from which books enter again. Later avoids more of the wide spreads.',
  Inp_PM_SeedFromHistory:
    'Reads past bars at the start, so that pattern statistics do not begin empty. The start takes longer.',
  Inp_StatusV2: 'Shows the engine’s state on its chart. It changes no trade; off keeps the chart clear.',
  Inp_V3_EN_AuditCSV:
    'Writes each decision to a file, for the page {page Intelligence Logs}. It changes no trade, and the file grows daily.',
  Cohort_PerTrade_BufferSize: 'How many of the latest trades the engine’s statistics look at. It changes no trade.',
  Cohort_PerSession_RetentionDays:
    'Days for which the engine keeps statistics of trading sessions. It changes no trade.',
  Cohort_PerEA_WarmupMinTrades:
    'Closed trades from which the engine’s statistics count as meaningful. It changes no trade.',
  Latency_DumpEveryTicks:
    'Price changes between two lines in the journal about the engine’s speed. It changes no trade.',

  // Books
  Inp_V3_TF_Enable_TF:
    'Lets the {tf} book trade, with the full risk per trade of its own. Off leaves the others as they are.',
  Inp_MTF_En_TF:
    'Lets the {tf} book trade, with the full risk per trade of its own. Off leaves the others as they are.',
  Inp_MTF_Arch_TF:
    'What the book enters on, and votes by: TREND the direction, MACDX a turn of MACD, DONBRK a close outside the latest range.',
  Inp_MTF_ADX_TF:
    'Trend strength (ADX) that the book needs. Higher leaves fewer trades, in clearer trends. 0 asks for none.',
  Inp_MTF_SL_TF:
    'Distance of the book’s stop, in ATR. Wider is hit less often; the lot shrinks, so the money at risk stays.',
  Inp_MTF_RR_TF: 'Distance of the book’s target, in stops. Higher wins more per trade and is reached less often.',
  Inp_MTF_DIF_TF:
    'The book enters only while the lead of buyers or sellers grows. Fewer trades, and fewer into a tired move.',
  Inp_MTF_HTFDI_TF:
    'The book enters only on the side that leads one timeframe up. Fewer trades against the larger move.',
  Inp_MTF_BBC_TF:
    'The book enters only while Bollinger Bands narrow on fast timeframes. Fewer trades, out of calmer markets.',
  Inp_MTF_ASV_TF:
    'The book enters only when the other books mostly point the same way. Fewer and better supported trades.',
  Inp_MTF_SQZ_TF: 'Applies this check to the {tf} book: it enters only while its range grows.',

  // Filters of v4
  Inp_V3_MTF_PureBracket:
    'Places stop and target by the books’ own ATR distances alone. Off lets price zones move them.',
  Inp_V3_MTF_DonchN:
    'Bars whose highest and lowest price a breakout must leave. More give fewer and larger breakouts, later in the move.',
  Inp_V3_MTF_CandleConfirm: 'Enters only after a fitting candle pattern. Fewer trades, and later ones.',
  Inp_V3_MTF_DIF_Enable:
    'Refuses entries while the lead of buyers or sellers does not grow, in the books that use this filter.',
  Inp_V3_MTF_DIF_Bars:
    'Bars over which that lead must have grown. More refuse more entries, and the first part of a move.',
  Inp_V3_MTF_HTFDI_Enable:
    'Refuses entries against the side that leads one timeframe up, in the books that use this filter.',
  Inp_V3_MTF_HTFDI_Hist: 'MACD one timeframe up must point the same way too. On refuses more entries.',
  Inp_V3_MTF_BBC_Enable:
    'Refuses entries unless Bollinger Bands narrow on fast timeframes, in the books that use this filter.',
  Inp_V3_MTF_BBC_Mode:
    'Whose bands must narrow: those of two of the three timeframes, or of M1 alone, which changes its mind more often.',
  Inp_V3_MTF_ASV_Enable:
    'Refuses entries that the books of nearby timeframes do not support, in the books that use this filter.',
  Inp_V3_MTF_ASV_Thresh: 'Support that an entry needs, from 0 to 100; 50 is a draw. Higher refuses more entries.',
  Inp_V3_MTF_ASV_DonchBack: 'Bars for which a breakout counts as a book’s opinion. More let old breakouts vote.',
  Inp_V3_MTF_EqBrake_Mode:
    'Ends entries for the rest of the month after a loss, counted from the month’s first equity or from its highest.',
  Inp_V3_MTF_EqBrake_Pct: 'That loss, in percent. Lower saves more of a bad month and misses more of its recovery.',
  Inp_MTF_SQZ_Enable:
    'Refuses entries while the latest range is no larger than the one before. Avoids false breakouts, misses some real ones.',
  Inp_MTF_SQZ_BoxN: 'Bars of each of the two ranges that are compared. More judge slower markets and react later.',
  Inp_MTF_SQZ_Ratio: 'How much larger the latest range must be: 1.2 is 20% more. Higher refuses more entries.',
  Inp_XB_M5_Enable:
    'Adds entries on M5 when momentum agrees and M15 takes the same side. They risk as much again as the M5 book.',
  Inp_XB_M15_Enable:
    'Adds entries on M15 when momentum agrees and M30 takes the same side. They risk as much again as the M15 book.',
  Inp_XB_StochFloor:
    'Stochastic that these buys need; sells need it as far below 100. Higher leaves fewer entries, later in a move.',
  Inp_XB_SQZ_Enable:
    'Refuses these entries while the latest range is no larger than the one before. Off adds trades in quiet markets.',
  Inp_XB_SQZ_BoxN: 'Bars of each of the two ranges that are compared. More judge slower markets and react later.',
  Inp_XB_SQZ_Ratio: 'How much larger the latest range must be: 1.2 is 20% more. Higher refuses more entries.',
  Inp_XG_TF:
    'Refuses entries of the {tf} book where a move is already stretched on nearby timeframes. Off adds trades at the end of moves.',

  // Direction and phase
  Inp_V3_DIR_Deadband:
    'Lead of buyers over sellers, in points of the DI lines, that decides the direction. Below it MACD does, which turns more often.',
  Inp_V3_DIR_Deadband_TF: 'The same gap for the {tf} book alone. 0 takes the common one.',
  Inp_V3_PHG_Enable: 'Lets books enter only in the phases of a trend that the mask allows. Fewer trades.',
  Inp_V3_PHG_DirAgree: 'A phase counts only for entries in its trend’s direction. Off also admits those against it.',
  Inp_V3_PHG_Mask:
    'Sum of the numbers below for each phase that may enter: 8 + 16 for young and mature trends. 63 admits all.',
  Inp_V3_PHG_Mask_TF: 'The same sum for the {tf} book alone. 0 takes the common one.',
  Inp_V3_PH_AdxFloor:
    'ADX from which a market counts as trending. Lower finds trends sooner and takes more false starts for one.',
  Inp_V3_PH_ExtendATR:
    'Distance from its average, in ATR, at which price counts as extended: no longer a young trend. Higher keeps trends young.',
  Inp_V3_PH_HistSlopeCut:
    'Change of MACD in one bar, in ATR, that counts as a real step. Higher finds fewer beginnings of trends.',
  Inp_V3_PH_StochExtreme:
    'Stochastic from which an extended rise counts as exhausted; falls mirrored. Lower ends trends sooner.',

  // Entries of v3
  Inp_V3_EN_ConfThreshold:
    'How far the timeframes around a book must agree with its entry; 50 is a draw. Higher trades less, in clearer markets.',
  Inp_V3_EN_PatternGate:
    'Enters only after a fitting candle pattern on the book’s own timeframe. Off trades more, on weaker signs.',
  Inp_V3_EN_AllowMature: 'Also enters trends that are no longer young. More trades, nearer to the end of moves.',
  Inp_V3_ChopVeto:
    'Enters only while the next higher timeframe trends the same way. Fewer trades, and fewer in sideways markets.',
  Inp_V3_EN_RequireStructSL:
    'Refuses entries whose stop has no price zone to stand behind, except at the very start of a trend. Off trades more.',
  Inp_V3_EN_ReqHi2Mom:
    'Enters only while MACD two timeframes up points the same way. Off adds trades against the larger move.',
  Inp_V3_EN_LimitEntry:
    'Waits for a better price at the nearest zone instead of entering at once. Misses moves that do not come back.',
  Inp_V3_EN_LimitRetraceATR:
    'How far price must come back, in ATR, where no zone lies near. More gives better prices and fewer trades.',
  Inp_V3_EN_LimitExpiryBars:
    'Bars of its book for which such an order waits. More are filled, some after the signal is stale.',
  Inp_V3_CF_VetoNet:
    'Vote of a higher timeframe, from −1 to 1, that forbids an entry by itself. Closer to 0 forbids more entries.',
  Inp_V3_CF_VolPen:
    'Share by which a timeframe’s vote shrinks while its bars get smaller. Higher needs more agreement in fading markets.',

  // V3R1 gates
  Inp_V3R1_On:
    'Puts the limits below and the {label H4 direction filter} into force. Off brings back the trades that they refuse.',
  Inp_V3R1_NoEntryFromHr: 'First hour of the server’s clock without entries.',
  Inp_V3R1_NoEntryToHr:
    'Hour of the server’s clock in which entries return: 15 admits them from 15:00. The same hour in both refuses none.',
  Inp_V3R1_Hi2HistMaxATR:
    'MACD two timeframes up, in ATR, from which an entry comes too late. Lower refuses more. 0 = off.',
  Inp_V3R1_M5ScoreMax:
    'Agreement from which the M5 book no longer enters: then everyone is in already. Lower refuses more. 0 = off.',
  Inp_V3R1_SellH4SlopeLag:
    'Sells only if the H4 line is lower than this many bars before. More ask for a longer fall. 0 = off.',
  Inp_V3R1_SellBelowH4:
    'Sells only while H4 closes below this average; buys are never refused. Off adds sells in a rising market.',
  Inp_V3R1_H4LinePeriod: 'H4 bars of that average. More follow later, and refuse sells for longer after a turn down.',
  Inp_V3_BRK_Virtual:
    'Moves stops far away around breaks of the market, so that a wide spread cannot hit them. Meanwhile a real move costs more.',
  Inp_V3_BRK_PreSec:
    'Seconds before a break from which stops stand far away. More avoid the last wide spreads, with less protection.',
  Inp_V3_BRK_WidenR:
    'Where stops stand meanwhile, in multiples of their usual distance: 5 can cost five times the risk of a trade.',
  Inp_V3_BRK_HoldSec:
    'Seconds after the reopening in which the engine closes nothing itself. More wait for calmer prices.',
  Inp_V3_BRK_PostSec:
    'Seconds after the reopening until stops return. More avoid wide spreads for longer, with less protection.',
  Inp_V3_BRK_MaxSprPts:
    'Stops return only at or below this spread, in points. Lower waits longer, with the far stop alone.',
  Inp_V3_BRK_GapSec: 'Seconds without a price that count as a break. Fewer also take quiet minutes for one.',
  Inp_V3_BRK_NoEntry: 'Enters nothing while stops stand far away. Off trades at the widest spreads of the day.',
  Inp_V3_BRK_NoEntryGap:
    'Also enters nothing right after a gap in the prices during the day. Fewer trades after interruptions.',
  Inp_QuoteGuard_On: 'Enters only on fresh and plausible prices. Off risks trades on a frozen or broken feed.',
  Inp_QuoteGuard_MaxAgeSec:
    'Seconds without a new price after which entries wait. Fewer are stricter and pause more in quiet hours.',
  Inp_QuoteGuard_MaxDevPts:
    'Jump between two prices, in points, that is not traded. Lower refuses more bad prices, and moves on news.',

  // Exits
  Inp_V3_TI_BEProgress:
    'Share of the way to the target at which the stop moves to the entry: 0.25 is a quarter. Lower ends more trades at zero.',
  Inp_V3_TI_BEOffsetFrac:
    'How far beyond the entry that stop stands, as a share of the way to the target. At least the spread is covered.',
  Inp_V3_TI_BEEqPct:
    'Open profit, in percent of equity, that moves the stop there as well. Lower protects sooner, 0 at the first gain.',
  Inp_V3_TI_LockTrigFrac:
    'Share of the way to the target from which a part of the gain is kept. Lower keeps it sooner. 0 = off.',
  Inp_V3_TI_LockFrac:
    'The gain that is kept, as a share of the way to the target. Higher keeps more and ends more trades early.',
  Inp_V3_TI_TrailBufATR:
    'After break-even the stop follows behind price zones, this far, in ATR. More survives a touch of the zone and gives back more.',
  Inp_V3_TI_TimeStopBars:
    'Bars of its book after which a trade closes that was never at break-even. Fewer give up slow trades. 0 = off.',
  Inp_V3_TI_PhaseExit:
    'Closes a trade when its own trend counts as exhausted. Keeps gains that would melt, and gives up late ones.',
  Inp_V3_MTF_TI_BE:
    'Moves the stop to the entry after a quarter of the way to the target. More trades end at about zero.',
  Inp_V3_MTF_TI_Lock:
    'Keeps a part of the gain once a trade has covered the way above. More small wins, fewer full targets.',
  Inp_V3_MTF_TI_Trail:
    'Lets the stop follow behind price zones. Keeps gains and ends trades on setbacks to these zones.',
  Inp_V3_MTF_TI_PhaseExit:
    'Closes a trade when its own trend counts as exhausted. Keeps gains that would melt, and gives up late ones.',
  Inp_TrailMode:
    'Measures the trail in points, or in multiples of each trade’s own stop, which fits calm and lively markets alike.',
  Inp_TrailSide: 'Whose stops follow price: those of buys, of sells or of both. The others keep theirs.',
  Inp_TrailAct_K:
    'Gain from which the stop follows, in stops: 0.10 is a tenth of the first risk. Lower ends more trades with a tiny win.',
  Inp_TrailDst_K:
    'Distance at which the stop follows, in stops. Smaller keeps more of a gain and closes on smaller setbacks.',
  Inp_Trail_TF:
    'The {tf} book’s stops follow price while the trailing stop is on. Off wins more on long moves and gives back more.',
  Inp_TrailAct_K_TF:
    'Gain from which the {tf} book’s stops follow, in stops. Lower locks in sooner. 0 takes the common value.',
  Inp_TrailDst_K_TF:
    'Distance at which the {tf} book’s stops follow, in stops. Smaller keeps more. 0 takes the common value.',
  Inp_V3_TI_MAEAbortFrac:
    'Loss, as a share of the stop, that closes a trade which was never at break-even. 0.5 saves half a stop. 0 = off.',
  Inp_V3_MAEAbortFrac:
    'Loss, as a share of the stop, that closes any trade. Lower saves more and gives up more that would recover. 0 = off.',
  Inp_V3_MAEChopOnly: 'Closes such trades only while the market moves sideways. Off also closes them in a breakout.',
  Inp_V3_MAEBoxN: 'Bars of each of the two ranges that tell sideways from breakout. More judge slower markets.',
  Inp_V3_MAEBoxRatio:
    'The market breaks out when its latest range is more than this many times the one before. Higher closes more trades.',

  // Session open, v4
  Inp_OpenGuard_Min:
    'Minutes after an opening in which no book enters. More avoid wide spreads and miss the first moves. 0 = off.',
  Inp_OVS_On:
    'Takes stops off before the daily break, so that a wide spread cannot hit them. Only the far emergency stop stays.',
  Inp_OVS_LiftFrom:
    'Server time, HH:MM, at which stops come off. Earlier avoids more of the wide spreads, with less protection.',
  Inp_OVS_CatDist:
    'Distance of the emergency stop from price, in dollars of gold. Each lot of 100 ounces can lose that times 100.',
  Inp_OVS_HoldSec:
    'Seconds after the reopening until stops return. More let spreads calm down, with less protection meanwhile.',
};
