/** What the configuration file holds, in its order: each key with its control and how it is read. */
import type { ChoiceId, CodeId, ControlId, NumberId, TextId, TickId } from './all_controls';
import { INDICATORS } from './indicators';
import { PATTERNS } from './patterns';
import { chosen, isOn, numberOf, textOf } from './read_controls';
import { readGridTiers } from './read_rows';
import type { Side } from './records';

export interface FileKey {
  key: string;
  /** Without one the value is worked out, and reading a file passes it over. */
  control?: ControlId;
  read(): unknown;
}

/** 'symbol' or 'buyTP:buyTakeProfit', where key and control differ. */
const keys =
  <Id extends ControlId>(read: (id: Id) => unknown) =>
  (...names: (Id | `${string}:${Id}`)[]): FileKey[] =>
    names.map((name) => {
      const [key, control = key] = name.split(':') as [string, Id?];
      return { key, control: control as Id, read: () => read(control as Id) };
    });
const texts = keys<TextId | NumberId | ChoiceId | CodeId>(textOf);
const ticks = keys<TickId>(isOn);
const numbers = keys<NumberId | ChoiceId>(numberOf);
const worked = (key: string, read: () => unknown): FileKey => ({ key, read });

const patterns = () =>
  PATTERNS.filter(({ tick }) => isOn(tick)).map(({ name, timeframe }) => ({ p: name, tf: chosen(timeframe) }));

const hedgeExit = (side: Side) => {
  const id = `${side}HedgeExit` as const;
  return [
    ...ticks(
      `${side}ExitFixedProfit:${id}FixedProfit`,
      `${side}ExitProfitPct:${id}ProfitPercent`,
      `${side}ExitOriginalClose:${id}OriginalClose`,
      `${side}ExitIndReversal:${id}IndicatorReversal`,
    ),
    ...numbers(
      `${side}ExitProfit:${id}MinProfitFixed`,
      `${side}ExitProfitPctVal:${id}ProfitPercentValue`,
      `${side}ExitMinProfit:${id}MinProfit`,
    ),
    ...texts(`${side}ExitStrategyType:${id}StrategyType`, `${side}ExitIndicator:${id}Indicator`),
  ];
};

export const FILE = {
  basic: [
    ...texts('symbol', 'lotSize', 'riskPerTradePct', 'sizingMode', 'magicNumber', 'tradeDirection', 'eaSlug'),
    ...texts('buyTP:buyTakeProfit', 'buySL:buyStopLoss', 'sellTP:sellTakeProfit', 'sellSL:sellStopLoss'),
    ...ticks('useBuyTP', 'useBuySL', 'useSellTP', 'useSellSL'),
  ],
  indicators: [
    ...ticks(...INDICATORS.map(({ fileKey, tick }) => `${fileKey}:${tick}` as const)),
    ...numbers('smaPeriod'),
    worked('smaShift', () => 0),
    ...texts('smaPrice'),
    ...numbers('emaPeriod'),
    worked('emaShift', () => 0),
    ...texts('emaPrice'),
    ...numbers('wmaPeriod'),
    ...texts('wmaPrice'),
    ...numbers('demaPeriod'),
    ...texts('demaPrice'),
    ...numbers('temaPeriod'),
    ...texts('temaPrice'),
    ...numbers('kamaPeriod', 'kamaFast:kamaFastPeriod', 'kamaSlow:kamaSlowPeriod'),
    ...numbers('ichTenkan:ichimokuTenkan', 'ichKijun:ichimokuKijun', 'ichSenkou:ichimokuSenkou'),
    ...numbers('sarStep', 'sarMax'),
    ...numbers('alligJaw:alligatorJawPeriod', 'alligJawSh:alligatorJawShift'),
    ...numbers('alligTeeth:alligatorTeethPeriod', 'alligTeethSh:alligatorTeethShift'),
    ...numbers('alligLips:alligatorLipsPeriod', 'alligLipsSh:alligatorLipsShift'),
    ...numbers('envPeriod:envelopesPeriod'),
    ...numbers('envDev:envelopesDeviation'),
    ...texts('envMethod:envelopesMethod'),
    ...numbers('donPeriod:donchianPeriod', 'cciPeriod', 'willRPeriod:williamsRPeriod', 'momPeriod:momentumPeriod'),
    ...numbers('aroonPeriod', 'rviPeriod', 'demarkerPeriod:deMarkerPeriod', 'atrPeriod'),
  ],
  manual: texts(
    'buyEntry:buyEntryManual',
    'sellEntry:sellEntryManual',
    'buyExit:buyExitManual',
    'sellExit:sellExitManual',
  ),
  candle: [
    ...ticks('useCandles'),
    worked('patterns', patterns),
    ...texts('entryTiming:candleEntryTiming', 'exitTiming:candleExitTiming', 'timeframe:candleTimingTimeframe'),
    ...ticks('monitoring:enableCandleMonitoring', 'at25:monitorAt25', 'at50:monitorAt50', 'at75:monitorAt75'),
    ...ticks('continuous:monitorContinuous', 'profitEnabled:enableProfitMonitoring'),
    ...numbers('profitAt25', 'profitAt50', 'profitAt75', 'lossAt25', 'lossAt50', 'lossAt75'),
    ...ticks('bodyEnabled:enableBodyMonitoring'),
    ...numbers('minBodyAt25', 'minBodyAt50', 'minBodyAt75', 'maxBodyAt25', 'maxBodyAt50', 'maxBodyAt75'),
    ...ticks(
      'exitTooSmall:exitIfBodyTooSmall',
      'exitTooLarge:exitIfBodyTooLarge',
      'priceMovEnabled:enablePriceMovement',
    ),
    ...numbers('minMoveAt25', 'minMoveAt50', 'minMoveAt75'),
    ...ticks('trailEnabled:enableProgressiveTrailing'),
    ...numbers('trailAt25', 'trailAt50', 'trailAt75'),
    ...ticks('partialEnabled:enablePartialClose'),
    ...numbers('partialPct:partialClosePercent', 'partialMin:partialCloseProfitMin'),
  ],
  time: [
    ...ticks('tokyo:tradeTokyoSession', 'london:tradeLondonSession', 'newYork:tradeNewYorkSession', 'avoidNews'),
    ...texts('newsBefore:newsMinutesBefore', 'newsAfter:newsMinutesAfter'),
    ...ticks('useAINews:useAINewsCalendar'),
    ...ticks('avoidNFP', 'avoidGDP', 'avoidFOMC', 'avoidCPI', 'avoidInterest', 'avoidRetail'),
    ...ticks('monday:tradeMonday', 'tuesday:tradeTuesday', 'wednesday:tradeWednesday', 'thursday:tradeThursday'),
    ...ticks('friday:tradeFriday', 'saturday:tradeSaturday', 'sunday:tradeSunday'),
    ...texts('timezone:userTimezone'),
  ],
  risk: [
    ...ticks('enableDD:enableMaxDrawdown'),
    ...texts('ddMethod:drawdownMethod'),
    ...numbers('ddPercent:maxDrawdownPercent'),
    ...ticks('enableDailyLoss:enableMaxDailyLoss'),
    ...texts('dailyLossType'),
    ...numbers('dailyLossAmt:maxDailyLossAmount', 'dailyLossPct:maxDailyLossPercent'),
    ...texts('dailyResetTime'),
    ...ticks('enableConsecLoss:enableMaxConsecutiveLosses'),
    ...numbers('consecLossLimit:maxConsecutiveLosses', 'consecPauseMin:consecutiveLossPause'),
    ...ticks('enableWeeklyLoss:enableMaxWeeklyLoss'),
    ...texts('weeklyLossType'),
    ...numbers('weeklyLossAmt:maxWeeklyLoss'),
    ...ticks('enableProfitTarget:enableStopOnProfit'),
    ...numbers('profitTargetAmt:dailyProfitTarget'),
    ...ticks('enableBuyMaxHold'),
    ...numbers('buyMaxHoldMin:buyMaxHoldMinutes', 'buyMaxHoldLoss:buyMaxLossUSD'),
  ],
  tradeManagement: [
    ...ticks('enableBreakEven'),
    ...numbers('beActivatePts:breakEvenActivatePts', 'beBufferPts:breakEvenBufferPts'),
    ...ticks('enableTrailingStop'),
    ...numbers('tsActivatePts:trailingActivatePts', 'tsDistancePts:trailingDistancePts'),
  ],
  positions: [
    ...ticks('enableMaxPos:enableMaxPositions'),
    ...numbers('maxBuy:maxBuyPositions', 'maxSell:maxSellPositions'),
    ...ticks(
      'enableGrid:enableGridTrading',
      'buyRetrigger:gridEnableRetrigger',
      'sellRetrigger:sellGridEnableRetrigger',
    ),
    ...texts('buySpacingMethod:buyGridSpacingMethod', 'sellSpacingMethod:sellGridSpacingMethod'),
    worked('buyTiers', () => readGridTiers('buy')),
    worked('sellTiers', () => readGridTiers('sell')),
    ...ticks('enableGridExposureCap'),
    ...numbers('gridMaxFloatingLoss'),
  ],
  hedging: [
    ...ticks('enabled:enableHedging'),
    ...texts('method:hedgingMethod'),
    ...numbers('buyTriggerLoss:buyHedgeTriggerLoss', 'sellTriggerLoss:sellHedgeTriggerLoss'),
    ...texts('buyLossMode:buyHedgeLossMode', 'sellLossMode:sellHedgeLossMode'),
    ...numbers('buyLotPct:buyHedgeLotSize', 'sellLotPct:sellHedgeLotSize'),
    ...ticks(
      'includeGrid:hedgeIncludeGrid',
      'includeGridCumul:hedgeIncludeGridInCumulative',
      'exitEnabled:enableHedgeExit',
    ),
    ...hedgeExit('buy'),
    ...hedgeExit('sell'),
  ],
} satisfies Record<string, readonly FileKey[]>;

/** Values that count only in a document that also holds their switch. */
export const NEEDS: Record<string, string> = {
  consecLossLimit: 'enableConsecLoss',
  consecPauseMin: 'enableConsecLoss',
  weeklyLossType: 'enableWeeklyLoss',
  weeklyLossAmt: 'enableWeeklyLoss',
  profitTargetAmt: 'enableProfitTarget',
  buyMaxHoldMin: 'enableBuyMaxHold',
  buyMaxHoldLoss: 'enableBuyMaxHold',
  beActivatePts: 'enableBreakEven',
  beBufferPts: 'enableBreakEven',
  tsActivatePts: 'enableTrailingStop',
  tsDistancePts: 'enableTrailingStop',
  gridMaxFloatingLoss: 'enableGridExposureCap',
};

/** Sections of removed features: written as they always were, never read. */
const off = (...names: string[]) => Object.fromEntries(names.map((name) => [name, false]));
const zero = (...names: string[]) => Object.fromEntries(names.map((name) => [name, 0]));
const empty = (...names: string[]) => Object.fromEntries(names.map((name) => [name, '']));

export const AI = {
  ...off('enabled'),
  ...zero('interval', 'confidenceThreshold', 'historyBars'),
  ...off('logDetailed'),
  ...zero('confWeight', 'confBase', 'volBoost', 'perfAlignBonus'),
  ...off('useMultiTF', 'useNews', 'useVolatility', 'usePatterns', 'useSignalConf', 'useRiskFilter'),
  ...off('useAdaptiveParams', 'showDashboard', 'useZOZA', 'useZOZABundle', 'useThrottle'),
  ...off('triggerTF_M1', 'triggerTF_M5', 'triggerTF_M15', 'triggerTF_M30', 'triggerTF_H1', 'triggerTF_H4'),
  ...off('enableConfTrading'),
  ...empty('confMode'),
  ...off('blockLowConf'),
  ...empty('confTimeframe'),
  ...zero('highFixedTP', 'highFixedSL', 'goodFixedTP', 'goodFixedSL', 'modFixedTP', 'modFixedSL'),
  ...zero('tierHighTh', 'tierGoodTh', 'tierModTh'),
  ...zero('highLotMult', 'highTPMult', 'highSLMult', 'goodLotMult', 'goodTPMult', 'goodSLMult'),
  ...zero('modLotMult', 'modTPMult', 'modSLMult'),
  ...zero('smoothMinLot', 'smoothMaxLot', 'smoothMinTP', 'smoothMaxTP', 'smoothMinSL', 'smoothMaxSL'),
  ...zero('riskMinPct', 'riskMaxPct', 'riskTPMult'),
  ...off('riskUseFixedTP'),
  ...zero('riskFixedTPPips'),
};

export const BRAIN = {
  ...off('enabled'),
  riskProfile: 'conservative',
  ...empty('advPartial', 'advHedge', 'advSmooth', 'advMaxHedge', 'advRecovery', 'advSpread'),
  ...zero('wtCandle', 'wtMomentum', 'wtVolatility', 'wtProximity'),
  ...off('enablePartial', 'enableHedge', 'enableTrail', 'enableBlock', 'enableTPBoost', 'enableCorr'),
  ...off('enableScaleIn', 'enableStuckLoser'),
  ...zero('stuckLoserT1Minutes', 'stuckLoserT1SLPct', 'stuckLoserT1ClosePct'),
  ...zero('stuckLoserT2Minutes', 'stuckLoserT2SLPct', 'stuckLoserT2ClosePct'),
};
