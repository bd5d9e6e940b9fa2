/**
 * Every control of the Custom Build pages that stands for itself: what it looks like and what it starts with. The
 * controls are the strategy's only state. `all_controls.ts` joins those that come in sets: indicators with their settings,
 * the ticks of patterns, and the slots of custom indicators.
 *
 * A new one is a row here, and stands on its page in `custom_build/pages`. `npm test -- stations` names by its id what it
 * still lacks, and says which controls may do without:
 * - its key in the configuration file: `file_keys.ts`. A switch also has its place in `custom_build/config/reset.ts`;
 * - its tip: `tips`;
 * - its field in the record, `read_strategy.ts`, from which `ea_codegen/features` writes the input and the rule behind it;
 * - its start value for tests, `ea_codegen/testing/form.ts`. A switch also stands in `switches.ts` there, so that tests
 *   compile its code;
 * - the input's name, to compare reports with the forms: `ea_codegen/control_inputs.ts`;
 * - its default in the Lab: `py_engine/engines/custom/defaults.py`. The rule stands beside it, and its trial in
 *   `tools/lab_twin/forms.ts`. `npm test -- tools/lab_twin` compares both sides.
 *
 * In the end, `UPDATE=1 npm test -- ea_codegen` writes down for reviewers what each control changes.
 */
import type { Option } from '../base/components';
import {
  codeBox,
  countBox,
  featureTick,
  hidden,
  type NumberBox,
  numberBox,
  percentBox,
  radio,
  select,
  textBox,
  tickBox,
  timeBox,
} from './control_kinds';
import type { Side } from './sides';
import { CHECKPOINTS, TIMEFRAMES } from './timeframes';

const CANDLE_TIMINGS = [
  ['any', 'Any Time (every tick)'],
  ['start', 'Candle Start (0-10%)'],
  ['middle', 'Candle Middle (45-55%)'],
  ['end', 'Candle End (90-100%)'],
  ['newbar', 'New Bar Only (exact open)'],
] as const;

/** Three fields, one for each checkpoint: `at('profitAt', …)` gives profitAt25, profitAt50 and profitAt75. */
const at = <Name extends string>(name: Name, label: string, values: readonly number[], limits: { step: number }) =>
  Object.fromEntries(
    CHECKPOINTS.map((percent, n) => [name + percent, numberBox(label.replace('%', `${percent}%`), values[n]!, limits)]),
  ) as Record<`${Name}${(typeof CHECKPOINTS)[number]}`, NumberBox>;

const NEWS_MINUTES: readonly Option[] = [
  ['15', '15 minutes'],
  ['30', '30 minutes'],
  ['45', '45 minutes'],
  ['60', '60 minutes (1 hour)'],
  ['90', '90 minutes (1.5 hrs)'],
  ['120', '120 minutes (2 hrs)'],
];

const gridSpacing = select('Spacing Method', 'pips', [
  ['pips', 'Pips Distance'],
  ['usd', 'USD/Dollar Distance'],
]);

/** What BUY and SELL hedges have alike. A hedge of one side protects losing trades of the other. */
const hedge = (side: string, losing: string) => ({
  HedgeLossMode: select('Loss Calculation Mode', 'single', [
    ['single', 'Single Trade Loss'],
    ['cumulative', `Cumulative Loss (All Open ${losing}s)`],
  ]),
  HedgeTriggerLoss: numberBox(`${side} Hedge Trigger Loss ($)`, 100, { min: 1, step: 1 }),
  HedgeLotSize: percentBox(`${side} Hedge Size`, 100, { min: 1, max: 500, step: 1, unit: '%' }),
  HedgeExitOriginalClose: tickBox(`When original ${losing} closes`, true),
  HedgeExitFixedProfit: tickBox('Fixed profit target', true),
  HedgeExitProfitPercent: tickBox('Profit % target', false),
  HedgeExitIndicatorReversal: tickBox('Indicator reversal', false),
  HedgeExitTimeLimit: tickBox('Time limit', false),
  HedgeTimeLimitHours: numberBox('Max Time Open (Hours)', 4, { min: 0, max: 168 }),
  HedgeTimeLimitMinutes: numberBox('Max Time Open (Minutes)', 0, {
    min: 0,
    max: 59,
  }),
  HedgeTimeLimitAction: select('Action on Time Limit', 'close', [
    ['close', 'Close at Market Price'],
    ['close_profit', 'Close Only if in Profit'],
    ['close_loss', 'Close Only if in Loss'],
  ]),
  HedgeExitMinProfitFixed: numberBox('Min Profit to Close ($)', 25, {
    min: 0,
    step: 1,
  }),
  HedgeExitMinProfitPips: numberBox('Or Min Profit in', 0, {
    min: 0,
    step: 1,
  }),
  // In percent of lots times price. That ignores the contract's size: $25 with one lot of EURUSD is over 2000 %.
  HedgeExitProfitPercentValue: numberBox('Profit % Target', '1.0', { min: 0.1, step: 0.1 }),
  HedgeExitStrategyType: select('Strategy Type', 'simple', [
    ['simple', 'Simple (Single Indicator)'],
    ['advanced', 'Advanced (Multiple Indicators)'],
  ]),
  HedgeExitMinProfit: numberBox('Minimum Profit to Exit ($)', 25, {
    min: 0,
    step: 1,
  }),
});

/** `HedgeLotSize` becomes `buyHedgeLotSize`. */
const ofSide = <S extends Side, Controls extends object>(side: S, controls: Controls) =>
  Object.fromEntries(Object.entries(controls).map(([id, control]) => [side + id, control])) as {
    [Id in keyof Controls & string as `${S}${Id}`]: Controls[Id];
  };

/** The trade distances are in the symbol's unit. */
const distance = (label: string, value: number) => numberBox(label, value, { min: 0 });

/** A session's hours: whether the EA trades in them or keeps out. */
const sessionAction = radio('Action', 'trade', [
  ['trade', 'Trade During'],
  ['noTrade', 'Do NOT Trade'],
]);

const retrigger = tickBox('♻️ Re-trigger levels after TP', true);

export const SINGLE_CONTROLS = {
  // Basic Parameters
  eaSlug: textBox('EA Slug', '', {
    placeholder: 'e.g. ULVR_T1',
    maxlength: 8,
  }),
  symbol: textBox('Symbol', 'XAUUSD'),
  lotSize: numberBox('Lot Size', '0.80', {
    min: 0,
    step: 0.01,
    disabled: true,
  }),
  riskPerTradePct: percentBox('Risk Per Trade (%)', '1.0', {
    min: 0,
    step: 0.1,
    emptied: 0,
  }),
  sizingMode: hidden('Sizing', 'risk', ['risk', 'fixed']),
  magicNumber: numberBox('Magic Number', 123456, {
    readonly: true,
    disabled: true,
    title: 'Assigned automatically at build',
  }),
  tradeDirection: hidden('Trade Direction', 'BOTH', [
    ['BUY', 'BUY Only'],
    ['BOTH', 'BUY & SELL'],
    ['SELL', 'SELL Only'],
  ]),
  buyTakeProfit: distance('Take Profit', 400),
  buyStopLoss: distance('Stop Loss', 1600),
  useBuyTP: tickBox('Use BUY TP', true),
  useBuySL: tickBox('Use BUY SL', true),
  sellTakeProfit: distance('Take Profit', 400),
  sellStopLoss: distance('Stop Loss', 1600),
  useSellTP: tickBox('Use SELL TP', true),
  useSellSL: tickBox('Use SELL SL', true),

  // Entry and Exit Conditions: the condition rows stand in conditions/choices.ts
  buyEntryManual: codeBox('Manual BUY Entry Logic (Optional — MQL5 Code)'),
  sellEntryManual: codeBox('Manual SELL Entry Logic (Optional — MQL5 Code)'),
  buyExitManual: codeBox('Manual BUY Exit Logic (Optional — MQL5 Code)'),
  sellExitManual: codeBox('Manual SELL Exit Logic (Optional — MQL5 Code)'),
  enableBreakEven: featureTick('Enable Break-Even SL'),
  breakEvenActivatePts: countBox('Activate After (points)', 80, { min: 5, step: 5 }),
  breakEvenBufferPts: countBox('Buffer Above Entry (pts)', 2, { min: 0, max: 50 }),
  enableTrailingStop: featureTick('Enable Trailing Stop'),
  trailingActivatePts: countBox('Activate After (points)', 100, { min: 10, step: 10 }),
  trailingDistancePts: countBox('Trail Distance (points)', 50, { min: 5, step: 5 }),

  // Risk Management
  enableMaxDrawdown: featureTick('Enable Maximum Equity Drawdown Protection'),
  drawdownMethod: select('Calculation Method', 'peak', [
    ['balance', 'From Initial Balance'],
    ['peak', 'From Peak Equity (Recommended)'],
  ]),
  maxDrawdownPercent: select('Max Drawdown %', '15', [
    ['5', '5% — Very Conservative'],
    ['10', '10% — Conservative'],
    ['15', '15% — Moderate'],
    ['20', '20% — Aggressive'],
    ['25', '25% — Very Aggressive'],
    ['30', '30% — High Risk'],
    ['40', '40% — Extreme Risk'],
    ['50', '50% — Maximum Risk'],
  ]),
  enableMaxDailyLoss: featureTick('Enable Maximum Daily Loss Protection'),
  dailyLossType: select('Limit Type', 'fixed', [
    ['fixed', 'Fixed Amount ($)'],
    ['percent', 'Percentage of Balance (%)'],
  ]),
  dailyResetTime: timeBox('Daily Reset Time', '00:00'),
  maxDailyLossAmount: numberBox('Max Daily Loss ($)', 500, { min: 10, step: 10 }),
  maxDailyLossPercent: select(
    'Max Daily Loss (%)',
    '2',
    ['1', '2', '3', '5', '10'].map((percent) => [percent, `${percent}%`] as const),
  ),
  enableMaxConsecutiveLosses: featureTick('Max Consecutive Losses'),
  maxConsecutiveLosses: select(
    'Stop After X Losses',
    '5',
    ['3', '5', '7', '10'].map((losses) => [losses, `${losses} losses`] as const),
  ),
  consecutiveLossPause: numberBox('Pause Duration (min)', 60, { min: 5, step: 5 }),
  enableMaxWeeklyLoss: featureTick('Max Weekly Loss'),
  weeklyLossType: select('Limit Type', 'fixed', [
    ['fixed', 'Fixed Amount ($)'],
    ['percent', 'Percentage (%)'],
  ]),
  maxWeeklyLoss: numberBox('Max Weekly Loss', 1000, { min: 50, step: 50 }),
  enableStopOnProfit: featureTick('Daily Profit Target'),
  dailyProfitTarget: numberBox('Daily Profit Target ($)', 500, { min: 10, step: 10 }),
  enableBuyMaxHold: featureTick('BUY Max-Hold Protection'),
  buyMaxHoldMinutes: countBox('Max Hold Time (min)', 240, { min: 15, step: 15 }),
  buyMaxLossUSD: numberBox('Max Floating Loss ($)', 200, { min: 10, step: 10 }),

  // Position & Grid: the rows of the grid stand in custom_build/rows/grid_row.ts
  enableMaxPositions: featureTick('Enable Maximum Position Limits'),
  maxBuyPositions: countBox('Max BUY Positions', 3, { min: 1, max: 20 }),
  maxSellPositions: countBox('Max SELL Positions', 3, { min: 1, max: 20 }),
  enableGridTrading: featureTick('Enable Grid Trading System'),
  buyGridSpacingMethod: gridSpacing,
  sellGridSpacingMethod: gridSpacing,
  gridEnableRetrigger: retrigger,
  sellGridEnableRetrigger: retrigger,
  enableGridExposureCap: featureTick('🛑 Grid Exposure Cap'),
  gridMaxFloatingLoss: numberBox('Max Total Floating Loss ($)', 2000, { min: 100, step: 100 }),

  // Auto Hedging
  enableHedging: featureTick('Enable Auto Hedging'),
  hedgingMethod: select('Hedging Method', 'fixedLoss', [
    ['fixedLoss', 'Fixed Loss Amount'],
    ['indicators', 'Indicator Reversal'],
    ['both', 'Both Methods'],
  ]),
  ...ofSide('buy', hedge('BUY', 'SELL')),
  ...ofSide('sell', hedge('SELL', 'BUY')),
  buyHedgeIndicator: select('BUY→SELL Hedge Trigger', 'rsi_level', [
    ['macd_cross', 'MACD Line Crosses Signal Down'],
    ['macd_zero', 'MACD Histogram Below Zero'],
    ['rsi_level', 'RSI Enters Overbought (>70)'],
    ['rsi_cross', 'RSI Crosses 50 Upward'],
    ['stoch_cross', 'Stochastic Crosses Upward'],
    ['stoch_overbought', 'Stochastic Enters Overbought'],
    ['bb_upper', 'Price Touches Upper Bollinger'],
    ['adx_weak', 'ADX Falls Below 25'],
  ]),
  sellHedgeIndicator: select('SELL→BUY Hedge Trigger', 'rsi_level', [
    ['macd_cross', 'MACD Line Crosses Signal Up'],
    ['macd_zero', 'MACD Histogram Above Zero'],
    ['rsi_level', 'RSI Enters Oversold (<30)'],
    ['rsi_cross', 'RSI Crosses 50 Downward'],
    ['stoch_cross', 'Stochastic Crosses Downward'],
    ['stoch_oversold', 'Stochastic Enters Oversold'],
    ['bb_lower', 'Price Touches Lower Bollinger'],
    ['adx_weak', 'ADX Falls Below 25'],
  ]),
  hedgeIncludeGrid: featureTick('Apply Hedging to Grid Trades'),
  hedgeIncludeGridInCumulative: featureTick('Include Grid Trades in Cumulative Loss Calculation'),
  enableHedgeExit: featureTick('Configure Hedge Exit Methods'),
  buyHedgeExitIndicator: select('Exit Indicator', 'rsi_level', [
    ['macd_cross', 'MACD Line Crosses Signal Up'],
    ['macd_zero', 'MACD Histogram Above Zero'],
    ['rsi_level', 'RSI Exits Oversold (>30)'],
    ['rsi_cross', 'RSI Crosses 50 Upward'],
    ['stoch_cross', 'Stochastic Crosses Upward'],
    ['stoch_normal', 'Stochastic Exits Oversold Zone'],
    ['bb_middle', 'Price Returns Above BB Middle'],
    ['adx_weak', 'ADX Falls Below 25'],
  ]),
  sellHedgeExitIndicator: select('Exit Indicator', 'rsi_level', [
    ['macd_cross', 'MACD Line Crosses Signal Down'],
    ['macd_zero', 'MACD Histogram Below Zero'],
    ['rsi_level', 'RSI Exits Overbought (<70)'],
    ['rsi_cross', 'RSI Crosses 50 Downward'],
    ['stoch_cross', 'Stochastic Crosses Downward'],
    ['stoch_normal', 'Stochastic Exits Overbought Zone'],
    ['bb_middle', 'Price Returns Below BB Middle'],
    ['adx_weak', 'ADX Falls Below 25'],
  ]),

  // Virar Intelligence
  enableBrainV4: tickBox('Include Virar Intelligence in generated EA', true),
  'b4-interval': countBox('Synthesis Interval (seconds)', 60, { min: 30, max: 300 }),
  'b4-warmup': countBox('Warm-up Period (minutes)', 30, { min: 5, max: 120 }),
  'b4-min-conf': percentBox('Min Confidence Threshold (%)', 25, { min: 0, max: 80 }),
  'b4-dd-thresh': percentBox('Drawdown Recovery Threshold (%)', 5, { min: 1 }),
  'b4-apply-lot': tickBox('Apply Lot Multiplier', true),
  'b4-apply-sl': tickBox('Apply SL Multiplier', true),
  'b4-apply-tp': tickBox('Apply TP Multiplier', true),
  'b4-block-events': tickBox('Block Before Events', true),
  'b4-dd-protect': tickBox('Drawdown Protection', true),
  'b4-log-journal': tickBox('Journal Logging', true),

  // Time Filters: the time windows stand in custom_build/rows/time_windows.ts
  tradeTokyoSession: tickBox('Tokyo Session', false),
  tradeLondonSession: tickBox('London Session', true),
  tradeNewYorkSession: tickBox('New York Session', true),
  tokyoAction: sessionAction,
  londonAction: sessionAction,
  newYorkAction: sessionAction,
  tradeMonday: tickBox('Mon', true),
  tradeTuesday: tickBox('Tue', true),
  tradeWednesday: tickBox('Wed', true),
  tradeThursday: tickBox('Thu', true),
  tradeFriday: tickBox('Fri', true),
  tradeSaturday: tickBox('Sat', false),
  tradeSunday: tickBox('Sun', false),
  userTimezone: select('Your Local Timezone', 'GMT+5.5', [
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
  closeFridayPositions: tickBox('Close All on Friday', false),
  fridayCloseTime: timeBox('Close Time (Friday)', '22:00'),
  avoidNews: featureTick('Avoid Trading During News'),
  newsMinutesBefore: select('Stop Before News', '60', NEWS_MINUTES),
  newsMinutesAfter: select('Resume After News', '60', NEWS_MINUTES),
  avoidNFP: tickBox('NFP', true),
  avoidGDP: tickBox('GDP', true),
  avoidFOMC: tickBox('FOMC', true),
  avoidCPI: tickBox('CPI', true),
  avoidInterest: tickBox('Interest Rate', true),
  avoidRetail: tickBox('Retail Sales', false),
  useAINewsCalendar: featureTick('Auto-Fetch News Calendar with AI'),
  newsEventCount: select('Events to Fetch', '10', [
    ['5', 'Next 5 events'],
    ['10', 'Next 10 events'],
    ['15', 'Next 15 events'],
    ['20', 'Next 20 events'],
    ['30', 'Next 30 events (1 month)'],
  ]),
  newsCurrency: select('Currency / Region', 'USD', [
    ['USD', 'USD (United States)'],
    ['EUR', 'EUR (Eurozone)'],
    ['GBP', 'GBP (United Kingdom)'],
    ['JPY', 'JPY (Japan)'],
    ['AUD', 'AUD (Australia)'],
    ['CAD', 'CAD (Canada)'],
    ['ALL', 'All Major Currencies'],
  ]),

  // Candle Filters: the patterns stand in patterns.ts
  useCandles: tickBox('Candle Filters', false),
  candleEntryTiming: select('Entry Timing Strategy', 'start', CANDLE_TIMINGS),
  candleExitTiming: select('Exit Timing Strategy', 'any', CANDLE_TIMINGS),
  candleTimingTimeframe: select('Reference Timeframe', 'M30', TIMEFRAMES),
  enableCandleMonitoring: featureTick('Enable Candle Monitoring System'),
  monitorAt25: tickBox('25% (Quarter)', true),
  monitorAt50: tickBox('50% (Halfway)', true),
  monitorAt75: tickBox('75% (Three-quarters)', true),
  monitorContinuous: tickBox('Continuous (every tick)', false),
  enableProfitMonitoring: featureTick('Enable Profit/Loss Monitoring at Checkpoints', true),
  ...at('profitAt', 'Exit if profit ≥ $ at %', [150, 200, 250], { step: 10 }),
  ...at('lossAt', 'Exit if loss ≤ $ at %', [-100, -150, -200], { step: 10 }),
  enableBodyMonitoring: featureTick('Monitor Candle Body Development', true),
  exitIfBodyTooSmall: tickBox('Exit if body too small (weak movement)', true),
  exitIfBodyTooLarge: tickBox('Exit if body too large (overextended)', false),
  ...at('minBodyAt', 'Min body at %', [20, 40, 60], { step: 5 }),
  ...at('maxBodyAt', 'Max body at %', [200, 300, 400], { step: 10 }),
  enablePriceMovement: featureTick('Monitor Price Distance from Entry', true),
  ...at('minMoveAt', 'Min move at %', [30, 60, 90], { step: 5 }),
  enableProgressiveTrailing: featureTick('Enable Candle-Based Trailing Stop'),
  ...at('trailAt', 'Trail at % (points)', [50, 100, 150], { step: 10 }),
  enablePartialClose: featureTick('Enable Partial Close at 50% Checkpoint'),
  partialClosePercent: percentBox('% of Position to Close', 50, { min: 10, step: 10 }),
  partialCloseProfitMin: numberBox('Only if Profit ≥ ($)', 100, {
    step: 10,
  }),

  // Manual Logic
  manualGlobalVars: codeBox('Global Variables (after inputs)'),
  manualOnInit: codeBox('OnInit() Code (at end of OnInit)'),
  manualPreTrade: codeBox('Pre-Trade Check (before opening trades)'),
  manualOnDeinit: codeBox('OnDeinit() Code'),
};
