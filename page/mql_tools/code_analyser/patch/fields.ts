export const TABS = [
  ['basic', '⚙ Basic'],
  ['risk', '🛡 Risk'],
  ['grid', '📐 Grid'],
  ['hedge', '🔄 Hedging'],
  ['time', '⏰ Time Filters'],
  ['ind', '📊 Indicators'],
] as const;
export type Tab = (typeof TABS)[number][0];

export interface PatchField {
  /** The id of its control. */
  id: string;
  tab: Tab;
  label: string;
  /** The name of the input. */
  input: string;
  /** The name of its change in the preview and in the patched file. */
  change: string;
  isText?: true;
  /** Typed in percent, while the input is a fraction. */
  isPercent?: true;
}

type Besides = Partial<Pick<PatchField, 'change' | 'isText' | 'isPercent'>>;

const rows = (tab: Tab, ...list: [id: string, label: string, input: string, besides?: Besides][]): PatchField[] =>
  list.map(([id, label, input, besides]) => ({ id: `patch${id}`, tab, label, input, change: label, ...besides }));

export const TIERS = [1, 2, 3, 4];

/** The rows of a side's grid; the last one exists for the first tier only. */
export const TIER_ROWS = [
  { key: 'Spacing', label: 'Spacing (pips)', input: 'Spacing' },
  { key: 'Lot', label: 'Lot Size', input: 'LotSize' },
  { key: 'TP1', label: 'TP1 (pips)', input: 'TP1' },
  { key: 'SL1', label: 'SL1 (pips)', input: 'SL1' },
  {
    key: 'TP1Pct',
    label: 'TP1 Close %',
    input: 'TP1Pct',
    change: 'TP1%',
    isFirstOnly: true,
  },
];

const tiers = (side: 'Buy' | 'Sell'): PatchField[] =>
  TIERS.flatMap((tier) =>
    TIER_ROWS.filter(({ isFirstOnly }) => tier === 1 || !isFirstOnly).map(({ key, label, input, change = key }) => ({
      id: `patch${side}T${tier}${key}`,
      tab: 'grid' as const,
      label: `${side.toUpperCase()} Grid Tier ${tier} ${label}`,
      input: `${side}GridTier${tier}${input}`,
      change: `${side.toUpperCase()} Grid Tier${tier} ${change}`,
    })),
  );

/** The inputs that the patch can change, in the order in which their changes are listed. */
export const PATCH_FIELDS: readonly PatchField[] = [
  ...rows(
    'basic',
    ['Symbol', 'Symbol', 'TradeSymbol', { isText: true }],
    ['Lot', 'Lot Size', 'LotSize'],
    ['Magic', 'Magic Number', 'MagicNumber'],
    ['BuyTP', 'BUY Take Profit (pips)', 'BuyTakeProfit'],
    ['BuySL', 'BUY Stop Loss (pips)', 'BuyStopLoss'],
    ['SellTP', 'SELL Take Profit (pips)', 'SellTakeProfit'],
    ['SellSL', 'SELL Stop Loss (pips)', 'SellStopLoss'],
    ['MaxBuy', 'Max BUY Positions', 'MaxBuyPositions'],
    ['MaxSell', 'Max SELL Positions', 'MaxSellPositions'],
    ['Slippage', 'Slippage Points', 'SlippagePoints'],
  ),
  ...rows(
    'risk',
    ['MaxDD', 'Max Drawdown %', 'MaxDrawdownPercent'],
    ['DdPauseOnly', 'Drawdown Pause Only', 'DrawdownPauseOnly', { isText: true }],
    ['DailyLossAmt', 'Max Daily Loss ($)', 'MaxDailyLossAmount'],
    ['DailyLossPct', 'Max Daily Loss (%)', 'MaxDailyLossPercent'],
  ),
  ...tiers('Buy'),
  ...tiers('Sell'),
  ...rows(
    'hedge',
    ['BuyHedgeLoss', 'BUY Hedge Trigger ($)', 'BuyHedgeTriggerLoss'],
    ['SellHedgeLoss', 'SELL Hedge Trigger ($)', 'SellHedgeTriggerLoss'],
    ['HedgeLotPct', 'Hedge Lot %', 'HedgeLotPercent'],
    ['MaxHedgeTrades', 'Max Hedge Trades', 'MaxHedgeTrades'],
    ['HedgeSlPips', 'Hedge SL (pips)', 'HedgeStopLossPips', { change: 'Hedge Stop Loss (pips)' }],
    ['BuyHedgeProfit', 'BUY Hedge Exit Profit ($)', 'BuyHedgeExitProfit', { change: 'BUY Hedge Exit Profit' }],
    ['SellHedgeProfit', 'SELL Hedge Exit Profit ($)', 'SellHedgeExitProfit', { change: 'SELL Hedge Exit Profit' }],
  ),
  ...rows(
    'time',
    ['NewsBefore', 'News Minutes Before', 'NewsMinutesBefore'],
    ['NewsAfter', 'News Minutes After', 'NewsMinutesAfter'],
  ),
  ...rows(
    'ind',
    ['MacdFast', 'MACD Fast', 'MACD_Fast', { change: 'MACD Fast Period' }],
    ['MacdSlow', 'MACD Slow', 'MACD_Slow', { change: 'MACD Slow Period' }],
    ['MacdSig', 'MACD Signal', 'MACD_Signal', { change: 'MACD Signal Period' }],
    ['StochK', 'Stoch %K', 'Stoch_K', { change: 'Stochastic %K' }],
    ['StochD', 'Stoch %D', 'Stoch_D', { change: 'Stochastic %D' }],
    ['StochSlowing', 'Stoch Slowing', 'Stoch_Slowing', { change: 'Stochastic Slowing' }],
    ['AtrPeriod', 'ATR Period', 'ATR_Period'],
    ['AdxPeriod', 'ADX Period', 'ADX_Period'],
    ['AdxMin', 'ADX Min Level', 'ADX_MinLevel'],
    ['RsiPeriod', 'RSI Period', 'RSI_Period'],
    ['RsiOB', 'RSI Overbought', 'RSI_Overbought'],
    ['RsiOS', 'RSI Oversold', 'RSI_Oversold'],
    ['BbPeriod', 'Bollinger Period', 'BB_Period'],
    ['BbDev', 'Bollinger Deviation', 'BB_Deviation'],
    ['MaPeriod', 'MA Period', 'MA_Period'],
    [
      'AiConf',
      'AI Confidence (0-100)',
      'AI_ConfidenceThreshold',
      { change: 'AI Confidence Threshold', isPercent: true },
    ],
    ['AiInterval', 'AI Interval (secs)', 'AI_AnalysisInterval', { change: 'AI Analysis Interval' }],
  ),
];
