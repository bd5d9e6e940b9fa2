/** What the configuration file holds, in its order: each key, how its control is read, and the control's id. */
import { INDICATORS } from './indicators';
import type { Side } from './records';

export type Reading = 'text' | 'tick' | 'number' | 'whole';
export type ControlRow = readonly [key: string, reading: Reading, control: string];
/** Lists that are no single control stand among the keys in their place. */
export type ListRow = readonly [key: 'patterns' | 'buyTiers' | 'sellTiers', reading: 'list'];
export type Section = readonly (ControlRow | ListRow)[];

/** 'symbol' or 'buyTP:buyTakeProfit', where key and control differ. */
const keys =
  (reading: Reading) =>
  (...names: string[]): ControlRow[] =>
    names.map((name) => {
      const [key, control] = name.split(':') as [string, string?];
      return [key, reading, control ?? key];
    });
const text = keys('text');
const tick = keys('tick');
const number = keys('number');
const whole = keys('whole');

const hedgeExit = (side: Side) => {
  const id = `${side}HedgeExit`;
  return [
    ...tick(
      `${side}ExitFixedProfit:${id}FixedProfit`,
      `${side}ExitProfitPct:${id}ProfitPercent`,
      `${side}ExitOriginalClose:${id}OriginalClose`,
      `${side}ExitIndReversal:${id}IndicatorReversal`,
    ),
    ...number(
      `${side}ExitProfit:${id}MinProfitFixed`,
      `${side}ExitProfitPctVal:${id}ProfitPercentValue`,
      `${side}ExitMinProfit:${id}MinProfit`,
    ),
    ...text(`${side}ExitStrategyType:${id}StrategyType`, `${side}ExitIndicator:${id}Indicator`),
  ];
};

export const FILE = {
  basic: [
    ...text('symbol', 'lotSize', 'riskPerTradePct', 'sizingMode', 'magicNumber', 'tradeDirection', 'eaSlug'),
    ...text('buyTP:buyTakeProfit', 'buySL:buyStopLoss', 'sellTP:sellTakeProfit', 'sellSL:sellStopLoss'),
    ...tick('useBuyTP', 'useBuySL', 'useSellTP', 'useSellSL'),
  ],
  indicators: [
    ...tick(...INDICATORS.map(({ fileKey, tick: control }) => `${fileKey}:${control}`)),
    ...whole('smaPeriod', 'smaShift'),
    ...text('smaPrice'),
    ...whole('emaPeriod', 'emaShift'),
    ...text('emaPrice'),
    ...whole('wmaPeriod'),
    ...text('wmaPrice'),
    ...whole('demaPeriod'),
    ...text('demaPrice'),
    ...whole('temaPeriod'),
    ...text('temaPrice'),
    ...whole('kamaPeriod', 'kamaFast:kamaFastPeriod', 'kamaSlow:kamaSlowPeriod'),
    ...whole('ichTenkan:ichimokuTenkan', 'ichKijun:ichimokuKijun', 'ichSenkou:ichimokuSenkou'),
    ...number('sarStep', 'sarMax'),
    ...whole('alligJaw:alligatorJawPeriod', 'alligJawSh:alligatorJawShift'),
    ...whole('alligTeeth:alligatorTeethPeriod', 'alligTeethSh:alligatorTeethShift'),
    ...whole('alligLips:alligatorLipsPeriod', 'alligLipsSh:alligatorLipsShift'),
    ...whole('envPeriod:envelopesPeriod'),
    ...number('envDev:envelopesDeviation'),
    ...text('envMethod:envelopesMethod'),
    ...whole('donPeriod:donchianPeriod', 'cciPeriod', 'willRPeriod:williamsRPeriod', 'momPeriod:momentumPeriod'),
    ...whole('aroonPeriod', 'rviPeriod', 'demarkerPeriod:deMarkerPeriod', 'atrPeriod'),
  ],
  manual: text(
    'buyEntry:buyEntryManual',
    'sellEntry:sellEntryManual',
    'buyExit:buyExitManual',
    'sellExit:sellExitManual',
  ),
  candle: [
    ...tick('useCandles'),
    ['patterns', 'list'],
    ...text('entryTiming:candleEntryTiming', 'exitTiming:candleExitTiming', 'timeframe:candleTimingTimeframe'),
    ...tick('monitoring:enableCandleMonitoring', 'at25:monitorAt25', 'at50:monitorAt50', 'at75:monitorAt75'),
    ...tick('continuous:monitorContinuous', 'profitEnabled:enableProfitMonitoring'),
    ...number('profitAt25', 'profitAt50', 'profitAt75', 'lossAt25', 'lossAt50', 'lossAt75'),
    ...tick('bodyEnabled:enableBodyMonitoring'),
    ...number('minBodyAt25', 'minBodyAt50', 'minBodyAt75', 'maxBodyAt25', 'maxBodyAt50', 'maxBodyAt75'),
    ...tick(
      'exitTooSmall:exitIfBodyTooSmall',
      'exitTooLarge:exitIfBodyTooLarge',
      'priceMovEnabled:enablePriceMovement',
    ),
    ...number('minMoveAt25', 'minMoveAt50', 'minMoveAt75'),
    ...tick('trailEnabled:enableProgressiveTrailing'),
    ...number('trailAt25', 'trailAt50', 'trailAt75'),
    ...tick('partialEnabled:enablePartialClose'),
    ...number('partialPct:partialClosePercent', 'partialMin:partialCloseProfitMin'),
  ],
  time: [
    ...tick('tokyo:tradeTokyoSession', 'london:tradeLondonSession', 'newYork:tradeNewYorkSession', 'avoidNews'),
    ...text('newsBefore:newsMinutesBefore', 'newsAfter:newsMinutesAfter'),
    ...tick('useAINews:useAINewsCalendar'),
    ...tick('avoidNFP', 'avoidGDP', 'avoidFOMC', 'avoidCPI', 'avoidInterest', 'avoidRetail'),
    ...tick('monday:tradeMonday', 'tuesday:tradeTuesday', 'wednesday:tradeWednesday', 'thursday:tradeThursday'),
    ...tick('friday:tradeFriday', 'saturday:tradeSaturday', 'sunday:tradeSunday'),
    ...text('timezone:userTimezone'),
  ],
  risk: [
    ...tick('enableDD:enableMaxDrawdown'),
    ...text('ddMethod:drawdownMethod'),
    ...number('ddPercent:maxDrawdownPercent'),
    ...tick('enableDailyLoss:enableMaxDailyLoss'),
    ...text('dailyLossType'),
    ...number('dailyLossAmt:maxDailyLossAmount', 'dailyLossPct:maxDailyLossPercent'),
    ...text('dailyResetTime'),
    ...tick('enableConsecLoss:enableMaxConsecutiveLosses'),
    ...number('consecLossLimit:maxConsecutiveLosses', 'consecPauseMin:consecutiveLossPause'),
    ...tick('enableWeeklyLoss:enableMaxWeeklyLoss'),
    ...text('weeklyLossType'),
    ...number('weeklyLossAmt:maxWeeklyLoss'),
    ...tick('enableProfitTarget:enableStopOnProfit'),
    ...number('profitTargetAmt:dailyProfitTarget'),
    ...tick('enableBuyMaxHold'),
    ...number('buyMaxHoldMin:buyMaxHoldMinutes', 'buyMaxHoldLoss:buyMaxLossUSD'),
  ],
  tradeManagement: [
    ...tick('enableBreakEven'),
    ...number('beActivatePts:breakEvenActivatePts', 'beBufferPts:breakEvenBufferPts'),
    ...tick('enableTrailingStop'),
    ...number('tsActivatePts:trailingActivatePts', 'tsDistancePts:trailingDistancePts'),
  ],
  positions: [
    ...tick('enableMaxPos:enableMaxPositions'),
    ...whole('maxBuy:maxBuyPositions', 'maxSell:maxSellPositions'),
    ...tick(
      'enableGrid:enableGridTrading',
      'buyRetrigger:gridEnableRetrigger',
      'sellRetrigger:sellGridEnableRetrigger',
    ),
    ...text('buySpacingMethod:buyGridSpacingMethod', 'sellSpacingMethod:sellGridSpacingMethod'),
    ['buyTiers', 'list'],
    ['sellTiers', 'list'],
    ...tick('enableGridExposureCap'),
    ...number('gridMaxFloatingLoss'),
  ],
  hedging: [
    ...tick('enabled:enableHedging'),
    ...text('method:hedgingMethod'),
    ...number('buyTriggerLoss:buyHedgeTriggerLoss', 'sellTriggerLoss:sellHedgeTriggerLoss'),
    ...text('buyLossMode:buyHedgeLossMode', 'sellLossMode:sellHedgeLossMode'),
    ...number('buyLotPct:buyHedgeLotSize', 'sellLotPct:sellHedgeLotSize'),
    ...tick(
      'includeGrid:hedgeIncludeGrid',
      'includeGridCumul:hedgeIncludeGridInCumulative',
      'exitEnabled:enableHedgeExit',
    ),
    ...hedgeExit('buy'),
    ...hedgeExit('sell'),
  ],
} satisfies Record<string, Section>;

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
