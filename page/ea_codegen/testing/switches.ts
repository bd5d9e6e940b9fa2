import { INDICATORS } from '../../strategy/indicators';
import { mqlTemplates, type SnippetCategory } from '../../template_library/snippets';
import type { GenerationParameters } from '../parameters';
import { virarModule } from '../virar_module/testing';
import { type Changes, conditionRow as row } from './form';

type Change = Changes<GenerationParameters>;
const on = { enabled: true };

/** The code of all ready snippets of these kinds. */
const snippets = (...kinds: SnippetCategory[]): string =>
  mqlTemplates
    .filter(({ category }) => kinds.includes(category))
    .map(({ code }) => code)
    .join('\n');

const byConditions = {
  ...on,
  methods: { fixedProfit: false, profitPercentage: true, originalClose: false, indicatorReversal: true },
  strategyType: 'advanced' as const,
  advancedConditions: [row({ indicator: 'CCI', component: 'Value', timeframe: 'M15' })],
};

/** Each switch of the forms that writes code of its own; the tests build their forms from them. */
export const SWITCHES: Record<string, Change> = {
  virar: { virarModule: virarModule() },
  'BUY only': { dir: 'BUY' },
  'SELL only': { dir: 'SELL' },
  'no stops': { useBuyTP: false, useBuySL: false, useSellTP: false, useSellSL: false },
  indicators: Object.fromEntries(INDICATORS.map(({ flag }) => [flag, true])),
  conditions: {
    buyEntryConditions: [
      row({ timeframe: 'H1' }),
      ...['M5', 'M15'].map((timeframe) =>
        row({ indicator: 'RSI', component: 'Value', compareValue: '30', logic: 'OR', timeframe }),
      ),
    ],
    sellExitConditions: [row({ operator: '<', compareType: 'previous', compareValue: '3' })],
  },
  'advanced conditions': {
    sellEntryConditions: [
      row({ advType: 'extreme', advLookback: '60', logic: 'OR' }),
      row({ advType: 'transition', timeframe: 'H1', advFrom: '-1', advTo: '1', advX: '500' }),
    ],
  },
  'candle conditions': { buyExitConditions: [row({ indicator: 'Candle', component: 'Hammer' })] },
  'custom indicators': {
    ciSlots: [
      {
        name: 'Trend',
        label: 'Trend',
        tf: 'PERIOD_H1',
        bufIdx: 0,
        buf2Idx: 1,
        shift: 0,
        totalBufs: 2,
        buyCond: 'buf_above_buf',
        buyLevel: 0,
        sellCond: 'below_level',
        sellLevel: 50,
        role: 'entry_and_exit',
        params: [{ name: 'Period', type: 'int', value: '14' }],
      },
    ],
  },
  'candle filters': { useCandles: true, candleTiming: on, candlePatterns: [{ p: 'Hammer', tf: 'H1' }] },
  'candle monitoring': { candleMonitoring: { ...on, trailing: on, partialClose: on } },
  news: { timeFilters: { news: on } },
  'trading times': {
    timeFilters: {
      tokyo: { enabled: true, action: 'noTrade' },
      customWindows: [{ startHour: 11, startMin: 30, endHour: 13, endMin: 0, action: 'noTrade' }],
      days: { sunday: true },
    },
  },
  'news with events': {
    timeFilters: {
      news: {
        ...on,
        useAI: true,
        fetchedEvents: [
          {
            name: 'Non-Farm "Payrolls"',
            date: '2026.01.09',
            time: '13:30',
            dateTime: '2026.01.09 13:30',
            currency: 'USD',
            impact: 'High',
          },
        ],
      },
    },
  },
  'friday close': { timeFilters: { fridayClose: on } },
  drawdown: { riskManagement: { maxDrawdown: on } },
  'daily loss': { riskManagement: { maxDailyLoss: on } },
  'daily loss in percent': { riskManagement: { maxDailyLoss: { ...on, type: 'percent' } } },
  'position cap': { positionManagement: { maxPositions: on } },
  grid: { positionManagement: { gridTrading: on } },
  'grid in money': {
    positionManagement: { gridTrading: { ...on, buyGrid: { spacingMethod: 'usd' }, sellGrid: { tiers: [] } } },
  },
  'grid cap': { positionManagement: { gridTrading: { ...on, exposureCap: on } } },
  hedging: { positionManagement: { hedging: on } },
  'hedge exits': { positionManagement: { buyHedgeExit: on, sellHedgeExit: on } },
  'hedge exits by conditions': {
    positionManagement: { buyHedgeExit: byConditions, sellHedgeExit: { ...byConditions, advancedConditions: [] } },
  },
  'own code': {
    manualGlobalVars: 'int counter = 0;',
    manualOnInit: 'counter = 1;',
    manualOnDeinit: 'Print(counter);',
    manualPreTrade: 'if(orderType == ORDER_TYPE_BUY) sl = 0;',
    buyEntryManual: 'if(rsi_m5_value[1] < 40) buySignal = false;',
    sellExitManual: 'if(buySignal) exitSignal = true;',
  },
  'own code from snippets': {
    buyEntryManual: snippets('entry', 'time', 'indicator'),
    sellEntryManual: snippets('entry', 'time', 'indicator'),
    buyExitManual: snippets('exit', 'profit', 'time', 'indicator'),
    sellExitManual: snippets('exit', 'profit', 'time', 'indicator'),
    manualPreTrade: snippets('tpsl', 'entry', 'time', 'indicator'),
  },
};

/** Every switch at once; of two that exclude each other the later one. */
export const EVERYTHING: Change[] = Object.entries(SWITCHES)
  .filter(([name]) => !name.endsWith('only') && name !== 'no stops')
  .map(([, change]) => change);
