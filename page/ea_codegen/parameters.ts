import { readTimeWindows } from '../custom_build/time_windows';
import type { ListKey } from '../strategy/condition_choices';
import { indicator } from '../strategy/indicators';
import { PATTERNS } from '../strategy/patterns';
import type { ConditionRow, Side } from '../strategy/records';
import {
  choice,
  decimal,
  FormError,
  lossLimit,
  radio,
  text,
  ticked,
  tickedIfThere,
  typedNumber,
  whole,
} from './form_reading';
import { INDICATORS, type IndicatorFlag } from './indicator_table';
import { withUsedSeries } from './used_series';

/**
 * The forms as one record, read afresh for each generation. The readers below are its only definition: field, control
 * and fallback stand side by side.
 */
export type GenerationParameters = ReturnType<typeof readParameters>;

export function readParameters() {
  const form = {
    ...basics(),
    ...indicatorFlags(),
    indParams: indicatorParameters(),
    ...candles(),
    timeFilters: timeFilters(),
    riskManagement: riskManagement(),
    positionManagement: positionManagement(),
    tradeManagement: tradeManagement(),
    ...conditions(),
    ...manualCode(),
    ciSlots: window.ciGetConfig(),
  };
  return { ...withUsedSeries(decoded(form)), virarModule: virarModule() };
}

/** The Virar module's MQL5; empty while it is switched off. Its texts are escaped already: nothing may decode them. */
function virarModule(): string {
  const config = window.getBrainV4Config?.();
  return (config?.enabled && window.buildBrainV4MQL?.(config)) || '';
}

/** Text that reached the page with character entities becomes what it stands for here, and nowhere later. */
function decoded<T>(value: T): T {
  if (typeof value === 'string') return value.replace(/&(lt|gt|amp|quot);/g, (entity) => ENTITIES[entity]!) as T;
  if (Array.isArray(value)) return value.map(decoded) as T;
  if (value && typeof value === 'object')
    return Object.fromEntries(Object.entries(value).map(([key, field]) => [key, decoded(field)])) as T;
  return value;
}
const ENTITIES: Record<string, string> = { '&lt;': '<', '&gt;': '>', '&amp;': '&', '&quot;': '"' };

function basics() {
  const symbol = text('symbol').trim();
  if (!symbol) throw new FormError('"Symbol" is empty.');
  const magic = typedNumber('magicNumber', 'Magic Number');
  if (!/^\d{1,10}$/.test(magic) || Number(magic) > 2147483647)
    throw new FormError('"Magic Number" needs a whole number up to 2147483647.');
  const distance = (id: string, label: string, used: boolean) =>
    used || text(id).trim() ? typedNumber(id, label) : '0';
  const [useBuyTP, useBuySL, useSellTP, useSellSL] = [
    ticked('useBuyTP'),
    ticked('useBuySL'),
    ticked('useSellTP'),
    ticked('useSellSL'),
  ];
  return {
    symbol,
    lot: typedNumber('lotSize', 'Lot Size'),
    /** Percent of equity; 0 trades the fixed lot. */
    riskPerTradePct: choice('sizingMode', 'risk') === 'fixed' ? 0 : decimal('riskPerTradePct', 0),
    magic,
    dir: text('tradeDirection') as 'BUY' | 'SELL' | 'BOTH',
    eaSlug: choice('eaSlug', '').trim() || 'ULVR',
    /** The four distances are in the symbol's unit. */
    buyTP: distance('buyTakeProfit', 'BUY Take Profit', useBuyTP),
    buySL: distance('buyStopLoss', 'BUY Stop Loss', useBuySL),
    sellTP: distance('sellTakeProfit', 'SELL Take Profit', useSellTP),
    sellSL: distance('sellStopLoss', 'SELL Stop Loss', useSellSL),
    useBuyTP,
    useBuySL,
    useSellTP,
    useSellSL,
  };
}

const indicatorFlags = () =>
  Object.fromEntries(INDICATORS.map(({ name, flag }) => [flag, tickedIfThere(indicator(name)!.tick)])) as Record<
    IndicatorFlag,
    boolean
  >;

const indicatorParameters = () => ({
  macd: { fast: whole('macdFast', 12), slow: whole('macdSlow', 26), signal: whole('macdSignal', 9) },
  stoch: { k: whole('stochK', 14), d: whole('stochD', 3), slowing: whole('stochSlowing', 3) },
  rsi: { period: whole('rsiPeriod', 14) },
  bb: { period: whole('bbPeriod', 20), deviation: decimal('bbDeviation', 2) },
  adx: { period: whole('adxPeriod', 14) },
  sma: { period: whole('smaPeriod', 20), shift: whole('smaShift', 0), price: choice('smaPrice', 'PRICE_CLOSE') },
  ema: { period: whole('emaPeriod', 20), shift: whole('emaShift', 0), price: choice('emaPrice', 'PRICE_CLOSE') },
  wma: { period: whole('wmaPeriod', 20), price: choice('wmaPrice', 'PRICE_CLOSE') },
  dema: { period: whole('demaPeriod', 20), price: choice('demaPrice', 'PRICE_CLOSE') },
  tema: { period: whole('temaPeriod', 20), price: choice('temaPrice', 'PRICE_CLOSE') },
  kama: {
    period: whole('kamaPeriod', 10),
    fastPeriod: whole('kamaFastPeriod', 2),
    slowPeriod: whole('kamaSlowPeriod', 30),
  },
  ichimoku: {
    tenkan: whole('ichimokuTenkan', 9),
    kijun: whole('ichimokuKijun', 26),
    senkou: whole('ichimokuSenkou', 52),
  },
  sar: { step: decimal('sarStep', 0.02), max: decimal('sarMax', 0.2) },
  alligator: {
    jawPeriod: whole('alligatorJawPeriod', 13),
    jawShift: whole('alligatorJawShift', 8),
    teethPeriod: whole('alligatorTeethPeriod', 8),
    teethShift: whole('alligatorTeethShift', 5),
    lipsPeriod: whole('alligatorLipsPeriod', 5),
    lipsShift: whole('alligatorLipsShift', 3),
  },
  envelopes: {
    period: whole('envelopesPeriod', 20),
    deviation: decimal('envelopesDeviation', 0.1),
    method: choice('envelopesMethod', 'MODE_SMA'),
  },
  donchian: { period: whole('donchianPeriod', 20) },
  cci: { period: whole('cciPeriod', 14) },
  williamsr: { period: whole('williamsRPeriod', 14) },
  momentum: { period: whole('momentumPeriod', 14) },
  aroon: { period: whole('aroonPeriod', 14) },
  rvi: { period: whole('rviPeriod', 10) },
  demarker: { period: whole('deMarkerPeriod', 14) },
  atr: { period: whole('atrPeriod', 14) },
});

export type CandleMoment = 'any' | 'start' | 'middle' | 'end' | 'newbar';

function candles() {
  const useCandles = ticked('useCandles');
  return {
    useCandles,
    /** In the order in which the pattern gate tests them. */
    candlePatterns: (['bullish', 'bearish', 'neutral'] as const).flatMap((side) =>
      PATTERNS.filter(({ group, tick }) => group === side && tickedIfThere(tick)).map(({ name, timeframe }) => ({
        p: name,
        tf: choice(timeframe, 'M30'),
      })),
    ),
    candleTiming: {
      enabled: useCandles,
      entryTiming: choice<CandleMoment>('candleEntryTiming', 'any'),
      exitTiming: choice<CandleMoment>('candleExitTiming', 'any'),
      timeframe: choice('candleTimingTimeframe', 'M30'),
    },
    /** Money in account currency, losses below 0; sizes and distances in points. */
    candleMonitoring: {
      enabled: tickedIfThere('enableCandleMonitoring'),
      checkpoints: {
        at25: tickedIfThere('monitorAt25'),
        at50: tickedIfThere('monitorAt50'),
        at75: tickedIfThere('monitorAt75'),
        continuous: tickedIfThere('monitorContinuous'),
      },
      profitLoss: {
        enabled: tickedIfThere('enableProfitMonitoring'),
        profitAt25: decimal('profitAt25', 150),
        profitAt50: decimal('profitAt50', 200),
        profitAt75: decimal('profitAt75', 250),
        lossAt25: decimal('lossAt25', -100),
        lossAt50: decimal('lossAt50', -150),
        lossAt75: decimal('lossAt75', -200),
      },
      bodyMonitoring: {
        enabled: tickedIfThere('enableBodyMonitoring'),
        minBodyAt25: decimal('minBodyAt25', 20),
        minBodyAt50: decimal('minBodyAt50', 40),
        minBodyAt75: decimal('minBodyAt75', 60),
        maxBodyAt25: decimal('maxBodyAt25', 200),
        maxBodyAt50: decimal('maxBodyAt50', 300),
        maxBodyAt75: decimal('maxBodyAt75', 400),
        exitIfTooSmall: tickedIfThere('exitIfBodyTooSmall'),
        exitIfTooLarge: tickedIfThere('exitIfBodyTooLarge'),
      },
      priceMovement: {
        enabled: tickedIfThere('enablePriceMovement'),
        minMoveAt25: decimal('minMoveAt25', 30),
        minMoveAt50: decimal('minMoveAt50', 60),
        minMoveAt75: decimal('minMoveAt75', 90),
      },
      trailing: {
        enabled: tickedIfThere('enableProgressiveTrailing'),
        trailAt25: decimal('trailAt25', 50),
        trailAt50: decimal('trailAt50', 100),
        trailAt75: decimal('trailAt75', 150),
      },
      partialClose: {
        enabled: tickedIfThere('enablePartialClose'),
        percent: decimal('partialClosePercent', 50),
        profitMin: decimal('partialCloseProfitMin', 100),
      },
    },
  };
}

function timeFilters() {
  const session = (name: string) => ({
    enabled: ticked(`trade${name}Session`),
    action: radio<'trade' | 'noTrade'>(`${name[0]!.toLowerCase()}${name.slice(1)}Action`, 'trade'),
  });
  return {
    tokyo: session('Tokyo'),
    london: session('London'),
    newYork: session('NewYork'),
    customWindows: readTimeWindows(),
    news: {
      enabled: ticked('avoidNews'),
      minutesBefore: whole('newsMinutesBefore', 60),
      minutesAfter: whole('newsMinutesAfter', 60),
      /** Write the fetched calendar into the Expert Advisor. */
      useAI: tickedIfThere('useAINewsCalendar'),
      fetchedEvents: window.fetchedNewsEvents,
    },
    days: {
      monday: ticked('tradeMonday'),
      tuesday: ticked('tradeTuesday'),
      wednesday: ticked('tradeWednesday'),
      thursday: ticked('tradeThursday'),
      friday: ticked('tradeFriday'),
      saturday: ticked('tradeSaturday'),
      sunday: ticked('tradeSunday'),
    },
    /** Server time, "22:00". */
    fridayClose: { enabled: tickedIfThere('closeFridayPositions'), time: choice('fridayCloseTime', '22:00') },
  };
}

const riskManagement = () => ({
  maxDrawdown: {
    enabled: tickedIfThere('enableMaxDrawdown'),
    method: choice('drawdownMethod', 'peak'),
    percent: decimal('maxDrawdownPercent', 15),
  },
  maxDailyLoss: {
    enabled: tickedIfThere('enableMaxDailyLoss'),
    type: choice('dailyLossType', 'fixed'),
    amount: lossLimit(
      'maxDailyLossAmount',
      'Max Daily Loss ($)',
      500,
      tickedIfThere('enableMaxDailyLoss') && choice('dailyLossType', 'fixed') === 'fixed',
    ),
    percent: decimal('maxDailyLossPercent', 2),
    resetTime: choice('dailyResetTime', '00:00'),
  },
});

/** The form hides it from those who hedge by indicators, which goes trade by trade. */
const hedgeLossMode = (side: Side) =>
  choice('hedgingMethod', 'fixedLoss') === 'indicators'
    ? 'single'
    : choice<'single' | 'cumulative'>(`${side}HedgeLossMode`, 'single');

const positionManagement = () => ({
  maxPositions: {
    enabled: tickedIfThere('enableMaxPositions'),
    maxBuy: whole('maxBuyPositions', 3),
    maxSell: whole('maxSellPositions', 3),
  },
  gridTrading: {
    enabled: tickedIfThere('enableGridTrading'),
    buyRetrigger: tickedIfThere('gridEnableRetrigger', true),
    sellRetrigger: tickedIfThere('sellGridEnableRetrigger', true),
    buyGrid: {
      spacingMethod: choice<'pips' | 'usd'>('buyGridSpacingMethod', 'pips'),
      tiers: window.gridGetTiers('buy'),
    },
    sellGrid: {
      spacingMethod: choice<'pips' | 'usd'>('sellGridSpacingMethod', 'pips'),
      tiers: window.gridGetTiers('sell'),
    },
    exposureCap: {
      enabled: tickedIfThere('enableGridExposureCap'),
      maxFloatingLoss: lossLimit(
        'gridMaxFloatingLoss',
        'Max Total Floating Loss ($)',
        2000,
        tickedIfThere('enableGridTrading') && tickedIfThere('enableGridExposureCap'),
      ),
    },
  },
  /** Named after the hedge: the SELL hedge protects losing BUY positions. */
  hedging: {
    enabled: tickedIfThere('enableHedging'),
    method: choice<'fixedLoss' | 'indicators' | 'both'>('hedgingMethod', 'fixedLoss'),
    sellHedgeTriggerLoss: decimal('sellHedgeTriggerLoss', 100),
    buyHedgeTriggerLoss: decimal('buyHedgeTriggerLoss', 100),
    sellLossMode: hedgeLossMode('sell'),
    buyLossMode: hedgeLossMode('buy'),
    sellLotPct: decimal('sellHedgeLotSize', 100),
    buyLotPct: decimal('buyHedgeLotSize', 100),
    maxHedges: 1,
    includeGrid: tickedIfThere('hedgeIncludeGrid'),
    includeGridInCumulative: tickedIfThere('hedgeIncludeGridInCumulative'),
  },
  buyHedgeExit: hedgeExit('buyHedgeExit'),
  sellHedgeExit: hedgeExit('sellHedgeExit'),
});

function hedgeExit(id: 'buyHedgeExit' | 'sellHedgeExit') {
  const strategyType = choice<'simple' | 'advanced'>(`${id}StrategyType`, 'simple');
  return {
    enabled: tickedIfThere('enableHedgeExit'),
    methods: {
      fixedProfit: tickedIfThere(`${id}FixedProfit`),
      profitPercentage: tickedIfThere(`${id}ProfitPercent`),
      originalClose: tickedIfThere(`${id}OriginalClose`),
      indicatorReversal: tickedIfThere(`${id}IndicatorReversal`),
    },
    exitProfit: decimal(`${id}MinProfitFixed`, 25),
    exitProfitPercent: decimal(`${id}ProfitPercentValue`, 1),
    minProfitForReversal: decimal(`${id}MinProfit`, 25),
    strategyType,
    simpleIndicator: choice(`${id}Indicator`, 'rsi_level'),
    advancedConditions: strategyType === 'advanced' ? rows(id) : [],
  };
}

const rows = (list: ListKey): ConditionRow[] => window.readConditions(list);

const conditions = () => ({
  buyEntryConditions: rows('buyEntry'),
  sellEntryConditions: rows('sellEntry'),
  buyExitConditions: rows('buyExit'),
  sellExitConditions: rows('sellExit'),
});

/** The trader's own MQL5. A backslash at its end would take the generator's next line into a last comment. */
const code = (written: string): string => written.trim().replace(/[\\\s]+$/, '');

const manualCode = () => ({
  buyEntryManual: code(text('buyEntryManual')),
  sellEntryManual: code(text('sellEntryManual')),
  buyExitManual: code(text('buyExitManual')),
  sellExitManual: code(text('sellExitManual')),
  manualGlobalVars: code(choice('manualGlobalVars', '')),
  manualOnInit: code(choice('manualOnInit', '')),
  manualPreTrade: code(choice('manualPreTrade', '')),
  manualOnDeinit: code(choice('manualOnDeinit', '')),
});

const tradeManagement = () => ({
  breakEven: {
    enabled: tickedIfThere('enableBreakEven'),
    activatePts: whole('breakEvenActivatePts', 80),
    bufferPts: whole('breakEvenBufferPts', 2),
  },
  trailingStop: {
    enabled: tickedIfThere('enableTrailingStop'),
    activatePts: whole('trailingActivatePts', 100),
    distancePts: whole('trailingDistancePts', 50),
  },
  buyMaxHold: {
    enabled: tickedIfThere('enableBuyMaxHold'),
    maxMinutes: whole('buyMaxHoldMinutes', 240),
    maxLossUSD: decimal('buyMaxLossUSD', 200),
  },
});
