/**
 * Every plain control of the Custom Build pages: what it looks like and what it starts with. The controls are the
 * strategy's only state; the configuration file, the generator and the diagram find them by these ids.
 */
import type { Attributes, InputType, Option } from '../base/components';
import type { Side } from './records';

type More = Pick<
  Attributes,
  'min' | 'max' | 'step' | 'placeholder' | 'maxlength' | 'readonly' | 'disabled' | 'title'
> & {
  /** Stands beside the figure. */
  unit?: string;
  hint?: string;
};
export type Control = { label: string } & (
  | ({ kind: 'input'; type: InputType; value: string } & More)
  | { kind: 'select'; value: string; list: readonly Option[]; hint?: string }
  | { kind: 'tick' | 'row'; on: boolean; hint?: string }
);

const input =
  (type: InputType) =>
  (label: string, value: string | number, more: More = {}): Control => ({
    kind: 'input',
    type,
    label,
    value: String(value),
    ...more,
  });
export const text = input('text');
export const num = input('number');
export const time = input('time');
export const pick = (label: string, value: string, list: readonly Option[], hint?: string): Control => ({
  kind: 'select',
  label,
  value,
  list,
  hint,
});
/** A small tick box among others. */
export const tick = (label: string, on: boolean): Control => ({ kind: 'tick', label, on });
/** A tick box on a line of its own that switches a feature. */
export const feature = (label: string, hint = '', on = false): Control => ({ kind: 'row', label, on, hint });

export const TIMEFRAMES = ['M1', 'M5', 'M15', 'M30', 'H1', 'H4', 'D1'] as const;
/** The three moments of a forming candle, in percent of its time. */
export const CHECKPOINTS = [25, 50, 75] as const;

const PRICES: readonly Option[] = [
  ['PRICE_CLOSE', 'Close'],
  ['PRICE_OPEN', 'Open'],
  ['PRICE_HIGH', 'High'],
  ['PRICE_LOW', 'Low'],
  ['PRICE_MEDIAN', 'Median'],
  ['PRICE_TYPICAL', 'Typical'],
  ['PRICE_WEIGHTED', 'Weighted'],
];
const PERIODS: readonly Option[] = [
  ['PERIOD_CURRENT', 'Current'],
  ...(['M5', 'M15', 'M30', 'H1', 'H4', 'D1'] as const).map((label) => [`PERIOD_${label}`, label] as const),
];
const METHODS: readonly Option[] = [
  ['MODE_SMA', 'SMA'],
  ['MODE_EMA', 'EMA'],
  ['MODE_SMMA', 'SMMA'],
  ['MODE_LWMA', 'WMA'],
];
const CANDLE_TIMINGS: readonly Option[] = [
  ['any', 'Any Time (every tick)'],
  ['start', 'Candle Start (0-10%)'],
  ['middle', 'Candle Middle (45-55%)'],
  ['end', 'Candle End (90-100%)'],
  ['newbar', 'New Bar Only (exact open)'],
];

const period = (value: number, label = 'Period') => num(label, value, { min: 1 });
const price = (offered: number) => pick('Applied Price', 'PRICE_CLOSE', PRICES.slice(0, offered));
const timeframe = (label = 'Timeframe') => pick(label, 'PERIOD_H1', PERIODS);

/** Three fields, one for each checkpoint: `at('profitAt', …)` gives profitAt25, profitAt50 and profitAt75. */
const at = <Name extends string>(name: Name, label: string, values: readonly number[], more: More) =>
  Object.fromEntries(
    CHECKPOINTS.map((percent, n) => [name + percent, num(label.replace('%', `${percent}%`), values[n]!, more)]),
  ) as Record<`${Name}${(typeof CHECKPOINTS)[number]}`, Control>;

const NEWS_MINUTES: readonly Option[] = [
  ['15', '15 minutes'],
  ['30', '30 minutes'],
  ['45', '45 minutes'],
  ['60', '60 minutes (1 hour)'],
  ['90', '90 minutes (1.5 hrs)'],
  ['120', '120 minutes (2 hrs)'],
];

const gridSpacing = pick('Spacing Method', 'pips', [
  ['pips', 'Pips Distance'],
  ['usd', 'USD/Dollar Distance'],
]);

/** What BUY and SELL hedges have alike. A hedge of one side protects losing trades of the other. */
const hedge = (side: string, losing: string) => ({
  HedgeLossMode: pick('Loss Calculation Mode', 'single', [
    ['single', 'Single Trade Loss'],
    ['cumulative', `Cumulative Loss (All Open ${losing}s)`],
  ]),
  HedgeTriggerLoss: num(`${side} Hedge Trigger Loss ($)`, 100, { min: 1, step: 1 }),
  HedgeLotSize: num(`${side} Hedge Size`, 100, { min: 1, max: 500, step: 1, unit: '%' }),
  HedgeExitOriginalClose: tick(`When original ${losing} closes`, true),
  HedgeExitFixedProfit: tick('Fixed profit target', true),
  HedgeExitProfitPercent: tick('Profit % target', false),
  HedgeExitIndicatorReversal: tick('Indicator reversal', false),
  HedgeExitTimeLimit: tick('Time limit', false),
  HedgeTimeLimitHours: num('Max Time Open (Hours)', 4, { min: 0, max: 168, hint: 'Set 0 to use minutes only' }),
  HedgeTimeLimitMinutes: num('Max Time Open (Minutes)', 0, {
    min: 0,
    max: 59,
    hint: 'Additional minutes beyond hours',
  }),
  HedgeTimeLimitAction: pick('Action on Time Limit', 'close', [
    ['close', 'Close at Market Price'],
    ['close_profit', 'Close Only if in Profit'],
    ['close_loss', 'Close Only if in Loss'],
  ]),
  HedgeExitMinProfitFixed: num('Min Profit to Close (USD $)', 25, {
    min: 0,
    step: 1,
    hint: 'Enter exact USD amount — e.g. 25, 100, 250',
  }),
  HedgeExitMinProfitPips: num('Or Min Profit in', 0, {
    min: 0,
    step: 1,
    hint: 'Enter 0 to use USD value above instead',
  }),
  HedgeExitProfitPercentValue: num('Profit % Target', '1.0', { min: 0.1, step: 0.1 }),
  HedgeExitStrategyType: pick('Strategy Type', 'simple', [
    ['simple', 'Simple (Single Indicator)'],
    ['advanced', 'Advanced (Multiple Indicators)'],
  ]),
  HedgeExitMinProfit: num('Minimum Profit to Exit ($)', 25, {
    min: 0,
    step: 1,
    hint: 'Enter exact USD amount — 0 = no minimum',
  }),
});

/** `HedgeLotSize` becomes `buyHedgeLotSize`. */
const ofSide = <S extends Side, Id extends string>(side: S, controls: Record<Id, Control>) =>
  Object.fromEntries(Object.entries(controls).map(([id, control]) => [side + id, control])) as Record<
    `${S}${Id}`,
    Control
  >;

export const CONTROLS = {
  // Basic Parameters
  eaSlug: text('EA Slug', '', {
    placeholder: 'e.g. ULVR_T1',
    maxlength: 8,
    hint: 'Required · 1–8 chars (letters/digits/underscore) · embedded in every trade comment.',
  }),
  symbol: text('Symbol', 'XAUUSD', { hint: 'Instrument this EA trades.' }),
  lotSize: num('Lot Size', '0.80', {
    step: 0.01,
    disabled: true,
    hint: 'Fixed volume · also the fallback when an entry has no SL.',
  }),
  riskPerTradePct: num('Risk Per Trade (%)', '1.0', {
    min: 0,
    max: 100,
    step: 0.1,
    hint: '% of equity risked at the SL distance (engine parity).',
  }),
  magicNumber: num('Magic Number', 123456, {
    readonly: true,
    disabled: true,
    title: 'Assigned automatically at build',
    hint: 'Assigned automatically at build — unique per strategy, so this EA never touches another EA’s positions.',
  }),
  buyTakeProfit: num('Take Profit', 400),
  buyStopLoss: num('Stop Loss', 1600),
  useBuyTP: tick('Use BUY TP', true),
  useBuySL: tick('Use BUY SL', true),
  sellTakeProfit: num('Take Profit', 400),
  sellStopLoss: num('Stop Loss', 1600),
  useSellTP: tick('Use SELL TP', true),
  useSellSL: tick('Use SELL SL', true),

  // Indicators: their switches stand in the table of indicators
  smaPeriod: period(20),
  smaPrice: price(7),
  emaPeriod: period(20),
  emaPrice: price(7),
  wmaPeriod: period(20),
  wmaPrice: price(6),
  demaPeriod: period(20),
  demaPrice: price(4),
  temaPeriod: period(20),
  temaPrice: price(4),
  kamaPeriod: period(10, 'Efficiency'),
  kamaFastPeriod: period(2, 'Fast EMA'),
  kamaSlowPeriod: period(30, 'Slow EMA'),
  adxPeriod: period(14),
  adxMinLevel: num('Min Level', 25),
  adxTimeframe: timeframe(),
  ichimokuTenkan: period(9, 'Tenkan'),
  ichimokuKijun: period(26, 'Kijun'),
  ichimokuSenkou: period(52, 'Senkou B'),
  sarStep: num('Step', 0.02, { step: 0.01, min: 0.001 }),
  sarMax: num('Maximum', 0.2, { step: 0.01, min: 0.01 }),
  alligatorJawPeriod: period(13, 'Jaw'),
  alligatorJawShift: num('Jaw Shift', 8, { min: 0 }),
  alligatorTeethPeriod: period(8, 'Teeth'),
  alligatorTeethShift: num('Teeth Shift', 5, { min: 0 }),
  alligatorLipsPeriod: period(5, 'Lips'),
  alligatorLipsShift: num('Lips Shift', 3, { min: 0 }),
  envelopesPeriod: period(20),
  envelopesDeviation: num('Dev %', 0.1, { step: 0.05, min: 0.01 }),
  envelopesMethod: pick('Method', 'MODE_SMA', METHODS),
  donchianPeriod: period(20),
  macdFast: period(12, 'Fast'),
  macdSlow: period(26, 'Slow'),
  macdSignal: period(9, 'Signal'),
  macdTimeframe: timeframe(),
  stochK: period(5, '%K'),
  stochD: period(3, '%D'),
  stochSlowing: period(3, 'Slowing'),
  stochOverbought: num('OB', 80),
  stochOversold: num('OS', 20),
  stochTimeframe: timeframe('TF'),
  rsiPeriod: period(14),
  rsiOverbought: num('OB', 70),
  rsiOversold: num('OS', 30),
  rsiTimeframe: timeframe('TF'),
  cciPeriod: period(14),
  williamsRPeriod: period(14),
  momentumPeriod: period(14),
  aroonPeriod: period(14),
  rviPeriod: period(10),
  deMarkerPeriod: period(14),
  bbPeriod: period(20),
  bbDeviation: num('Dev', 2, { step: 0.1, min: 0.1 }),
  bbTimeframe: timeframe('TF'),
  atrPeriod: period(14),

  // Exit Conditions: the condition rows stand in condition_choices.ts
  enableBreakEven: feature('Enable Break-Even SL', 'Move SL to entry price once profit threshold is reached'),
  breakEvenActivatePts: num('Activate After (points)', 80, { min: 5, step: 5 }),
  breakEvenBufferPts: num('Buffer Above Entry (pts)', 2, { min: 0, max: 50 }),
  enableTrailingStop: feature('Enable Trailing Stop', 'Trail SL behind price once profit threshold is reached'),
  trailingActivatePts: num('Activate After (points)', 100, { min: 10, step: 10 }),
  trailingDistancePts: num('Trail Distance (points)', 50, { min: 5, step: 5 }),

  // Risk Management
  enableMaxDrawdown: feature(
    'Enable Maximum Equity Drawdown Protection',
    'Stops all trading when account drawdown exceeds the limit',
  ),
  drawdownMethod: pick('Calculation Method', 'peak', [
    ['balance', 'From Initial Balance'],
    ['peak', 'From Peak Equity (Recommended)'],
  ]),
  maxDrawdownPercent: pick('Max Drawdown %', '15', [
    ['5', '5% — Very Conservative'],
    ['10', '10% — Conservative'],
    ['15', '15% — Moderate'],
    ['20', '20% — Aggressive'],
    ['25', '25% — Very Aggressive'],
    ['30', '30% — High Risk'],
    ['40', '40% — Extreme Risk'],
    ['50', '50% — Maximum Risk'],
  ]),
  enableMaxDailyLoss: feature(
    'Enable Maximum Daily Loss Protection',
    'Stops trading for the day when daily loss limit is reached',
  ),
  dailyLossType: pick('Limit Type', 'fixed', [
    ['fixed', 'Fixed Amount ($)'],
    ['percent', 'Percentage of Balance (%)'],
  ]),
  dailyResetTime: time('Daily Reset Time', '00:00'),
  maxDailyLossAmount: num('Max Daily Loss ($)', 500, { min: 10, step: 10 }),
  maxDailyLossPercent: pick(
    'Max Daily Loss (%)',
    '2',
    ['1', '2', '3', '5', '10'].map((percent) => [percent, `${percent}%`] as const),
  ),
  enableMaxConsecutiveLosses: feature('Max Consecutive Losses', 'Pause after X consecutive losing trades'),
  maxConsecutiveLosses: pick(
    'Stop After X Losses',
    '5',
    ['3', '5', '7', '10'].map((losses) => [losses, `${losses} losses`] as const),
  ),
  consecutiveLossPause: num('Pause Duration (min)', 60, { min: 5, step: 5 }),
  enableMaxWeeklyLoss: feature('Max Weekly Loss', 'Stop trading for the week when limit is hit'),
  weeklyLossType: pick('Limit Type', 'fixed', [
    ['fixed', 'Fixed Amount ($)'],
    ['percent', 'Percentage (%)'],
  ]),
  maxWeeklyLoss: num('Max Weekly Loss', 1000, { min: 50, step: 50 }),
  enableStopOnProfit: feature('Daily Profit Target', 'Stop trading after hitting daily profit goal'),
  dailyProfitTarget: num('Daily Profit Target ($)', 500, { min: 10, step: 10 }),
  enableBuyMaxHold: feature(
    'BUY Max-Hold Protection',
    'Close BUY positions held too long while in loss — prevents stuck trades',
  ),
  buyMaxHoldMinutes: num('Max Hold Time (min)', 240, { min: 15, step: 15 }),
  buyMaxLossUSD: num('Max Floating Loss ($)', 200, { min: 10, step: 10 }),

  // Position & Grid: the rows of the grid stand in grid_row.ts
  enableMaxPositions: feature('Enable Maximum Position Limits', 'Limit simultaneous BUY and SELL trades'),
  maxBuyPositions: num('Max BUY Positions', 3, { min: 1, max: 20 }),
  maxSellPositions: num('Max SELL Positions', 3, { min: 1, max: 20 }),
  enableGridTrading: feature(
    'Enable Grid Trading System',
    'Open multiple positions at predefined intervals with dynamic lot sizing',
  ),
  buyGridSpacingMethod: gridSpacing,
  sellGridSpacingMethod: gridSpacing,
  enableGridExposureCap: feature(
    '🛑 Grid Exposure Cap',
    'Stop opening new grid tiers when total floating loss exceeds the limit — prevents runaway drawdown',
  ),
  gridMaxFloatingLoss: num('Max Total Floating Loss ($)', 2000, { min: 100, step: 100 }),

  // Auto Hedging
  enableHedging: feature('Enable Auto Hedging', 'Automatically opens counter-trade when conditions are met'),
  hedgingMethod: pick('Hedging Method', 'fixedLoss', [
    ['fixedLoss', 'Fixed Loss Amount'],
    ['indicators', 'Indicator Reversal'],
    ['both', 'Both Methods'],
  ]),
  ...ofSide('buy', hedge('BUY', 'SELL')),
  ...ofSide('sell', hedge('SELL', 'BUY')),
  buyHedgeIndicator: pick('BUY→SELL Hedge Trigger', 'rsi_level', [
    ['macd_cross', 'MACD Line Crosses Signal Down'],
    ['macd_zero', 'MACD Histogram Below Zero'],
    ['rsi_level', 'RSI Enters Overbought (>70)'],
    ['rsi_cross', 'RSI Crosses 50 Upward'],
    ['stoch_cross', 'Stochastic Crosses Upward'],
    ['stoch_overbought', 'Stochastic Enters Overbought'],
    ['bb_upper', 'Price Touches Upper Bollinger'],
    ['adx_weak', 'ADX Falls Below 25'],
  ]),
  sellHedgeIndicator: pick('SELL→BUY Hedge Trigger', 'rsi_level', [
    ['macd_cross', 'MACD Line Crosses Signal Up'],
    ['macd_zero', 'MACD Histogram Above Zero'],
    ['rsi_level', 'RSI Enters Oversold (<30)'],
    ['rsi_cross', 'RSI Crosses 50 Downward'],
    ['stoch_cross', 'Stochastic Crosses Downward'],
    ['stoch_oversold', 'Stochastic Enters Oversold'],
    ['bb_lower', 'Price Touches Lower Bollinger'],
    ['adx_weak', 'ADX Falls Below 25'],
  ]),
  hedgeIncludeGrid: feature(
    'Apply Hedging to Grid Trades',
    'When checked: grid positions can individually trigger and be protected by hedges. When unchecked (recommended for grid strategies): only the primary candle-signal entry is hedged — grid levels are excluded.',
  ),
  hedgeIncludeGridInCumulative: feature(
    'Include Grid Trades in Cumulative Loss Calculation',
    'Only relevant when Loss Mode = Cumulative. When checked: grid positions add to the combined P&L total that triggers the hedge. When unchecked: only the primary entry counts toward the cumulative threshold.',
  ),
  enableHedgeExit: feature('Configure Hedge Exit Methods', 'Define when and how hedged positions should be closed'),
  buyHedgeExitIndicator: pick('Exit Indicator', 'rsi_level', [
    ['macd_cross', 'MACD Line Crosses Signal Up'],
    ['macd_zero', 'MACD Histogram Above Zero'],
    ['rsi_level', 'RSI Exits Oversold (>30)'],
    ['rsi_cross', 'RSI Crosses 50 Upward'],
    ['stoch_cross', 'Stochastic Crosses Upward'],
    ['stoch_normal', 'Stochastic Exits Oversold Zone'],
    ['bb_middle', 'Price Returns Above BB Middle'],
    ['adx_weak', 'ADX Falls Below 25'],
  ]),
  sellHedgeExitIndicator: pick('Exit Indicator', 'rsi_level', [
    ['macd_cross', 'MACD Line Crosses Signal Down'],
    ['macd_zero', 'MACD Histogram Below Zero'],
    ['rsi_level', 'RSI Exits Overbought (<70)'],
    ['rsi_cross', 'RSI Crosses 50 Downward'],
    ['stoch_cross', 'Stochastic Crosses Downward'],
    ['stoch_normal', 'Stochastic Exits Overbought Zone'],
    ['bb_middle', 'Price Returns Below BB Middle'],
    ['adx_weak', 'ADX Falls Below 25'],
  ]),

  // Time Filters: the time windows stand in time_windows.ts
  tradeTokyoSession: tick('Tokyo Session', false),
  tradeLondonSession: tick('London Session', true),
  tradeNewYorkSession: tick('New York Session', true),
  tradeMonday: tick('Mon', true),
  tradeTuesday: tick('Tue', true),
  tradeWednesday: tick('Wed', true),
  tradeThursday: tick('Thu', true),
  tradeFriday: tick('Fri', true),
  tradeSaturday: tick('Sat', false),
  tradeSunday: tick('Sun', false),
  userTimezone: pick('Your Local Timezone', 'GMT+5.5', [
    ['GMT+0', 'GMT+0 (London)'],
    ['GMT+1', 'GMT+1 (CET)'],
    ['GMT+2', 'GMT+2 (EET)'],
    ['GMT+3', 'GMT+3 (Moscow)'],
    ['GMT+4', 'GMT+4 (Dubai)'],
    ['GMT+5', 'GMT+5 (Pakistan)'],
    ['GMT+5.5', 'GMT+5.5 (IST — India)'],
    ['GMT+6', 'GMT+6 (Bangladesh)'],
    ['GMT+7', 'GMT+7 (Bangkok)'],
    ['GMT+8', 'GMT+8 (Singapore)'],
    ['GMT+9', 'GMT+9 (Tokyo)'],
    ['GMT+10', 'GMT+10 (Sydney)'],
    ['GMT-5', 'GMT-5 (EST — New York)'],
    ['GMT-6', 'GMT-6 (CST — Chicago)'],
    ['GMT-7', 'GMT-7 (MST — Denver)'],
    ['GMT-8', 'GMT-8 (PST — LA)'],
  ]),
  closeFridayPositions: tick('Close All on Friday', false),
  fridayCloseTime: time('Close Time (Friday)', '22:00'),
  avoidNews: feature('Avoid Trading During News'),
  newsMinutesBefore: pick('Stop Before News', '60', NEWS_MINUTES, 'Stop trading X min BEFORE news'),
  newsMinutesAfter: pick('Resume After News', '60', NEWS_MINUTES, 'Resume trading X min AFTER news'),
  avoidNFP: tick('NFP', true),
  avoidGDP: tick('GDP', true),
  avoidFOMC: tick('FOMC', true),
  avoidCPI: tick('CPI', true),
  avoidInterest: tick('Interest Rate', true),
  avoidRetail: tick('Retail Sales', false),
  useAINewsCalendar: feature('Auto-Fetch News Calendar with AI'),
  newsEventCount: pick('Events to Fetch', '10', [
    ['5', 'Next 5 events'],
    ['10', 'Next 10 events'],
    ['15', 'Next 15 events'],
    ['20', 'Next 20 events'],
    ['30', 'Next 30 events (1 month)'],
  ]),
  newsCurrency: pick('Currency / Region', 'USD', [
    ['USD', 'USD (United States)'],
    ['EUR', 'EUR (Eurozone)'],
    ['GBP', 'GBP (United Kingdom)'],
    ['JPY', 'JPY (Japan)'],
    ['AUD', 'AUD (Australia)'],
    ['CAD', 'CAD (Canada)'],
    ['ALL', 'All Major Currencies'],
  ]),

  // Candle Filters: the patterns stand in patterns.ts
  candleEntryTiming: pick('Entry Timing Strategy', 'start', CANDLE_TIMINGS, 'When to check entry conditions'),
  candleExitTiming: pick('Exit Timing Strategy', 'any', CANDLE_TIMINGS, 'When to check exit conditions'),
  candleTimingTimeframe: pick('Reference Timeframe', 'M30', TIMEFRAMES, 'Candle used for timing calculations'),
  enableCandleMonitoring: feature(
    'Enable Candle Monitoring System',
    'Track candle progress and make dynamic exit decisions at 25%, 50%, 75% checkpoints',
  ),
  monitorAt25: tick('25% (Quarter)', true),
  monitorAt50: tick('50% (Halfway)', true),
  monitorAt75: tick('75% (Three-quarters)', true),
  monitorContinuous: tick('Continuous (every tick)', false),
  enableProfitMonitoring: feature('Enable Profit/Loss Monitoring at Checkpoints', '', true),
  ...at('profitAt', 'Exit if profit ≥ $ at %', [150, 200, 250], { step: 10 }),
  ...at('lossAt', 'Exit if loss ≤ $ at %', [-100, -150, -200], { step: 10 }),
  enableBodyMonitoring: feature('Monitor Candle Body Development', '', true),
  exitIfBodyTooSmall: tick('Exit if body too small (weak movement)', true),
  exitIfBodyTooLarge: tick('Exit if body too large (overextended)', false),
  ...at('minBodyAt', 'Min body at %', [20, 40, 60], { step: 5 }),
  ...at('maxBodyAt', 'Max body at %', [200, 300, 400], { step: 10 }),
  enablePriceMovement: feature('Monitor Price Distance from Entry', '', true),
  ...at('minMoveAt', 'Min move at %', [30, 60, 90], { step: 5 }),
  enableProgressiveTrailing: feature('Enable Candle-Based Trailing Stop'),
  ...at('trailAt', 'Trail at % (points)', [50, 100, 150], { step: 10 }),
  enablePartialClose: feature(
    'Enable Partial Close at 50% Checkpoint',
    'Close a portion of the position to lock in profit mid-candle',
  ),
  partialClosePercent: num('% of Position to Close', 50, {
    min: 10,
    max: 90,
    step: 10,
    hint: 'e.g. 50 = close half the position',
  }),
  partialCloseProfitMin: num('Only if Profit ≥ ($)', 100, {
    step: 10,
    hint: 'Minimum $ profit required to trigger partial close',
  }),
} satisfies Record<string, Control>;

export type ControlId = keyof typeof CONTROLS;
