import { box } from './comment_box';
import { compileStrategy } from './conditions/strategy';
import type { Context, Contribution } from './contribution';
import { advancedRows } from './features/advanced_rows/advanced_rows';
import { basics, slugOf } from './features/basics/basics';
import { candleMonitoring } from './features/candle_monitoring/candle_monitoring';
import { candles } from './features/candles/candles';
import { closeAll } from './features/close_all/close_all';
import { compartments } from './features/compartments/compartments';
import { customIndicators } from './features/custom_indicators/custom_indicators';
import { extraOrders } from './features/extra_orders/extra_orders';
import { fridayClose } from './features/friday_close/friday_close';
import { grid } from './features/grid/grid';
import { gridCap } from './features/grid/grid_cap';
import { handlers } from './features/handlers/handlers';
import { hedgeBasics } from './features/hedging/hedge_basics';
import { hedgeExits } from './features/hedging/hedge_exits';
import { hedging } from './features/hedging/hedging';
import { indicators } from './features/indicators/indicators';
import { manualCode } from './features/manual_code/manual_code';
import { orders } from './features/orders/orders';
import { positionCap } from './features/position_cap/position_cap';
import { riskProtection } from './features/risk_protection/risk_protection';
import { telemetry } from './features/telemetry/telemetry';
import { tradeManagement } from './features/trade_management/trade_management';
import { tradingLoop } from './features/trading_loop/trading_loop';
import { tradingTime } from './features/trading_time/trading_time';
import { virar } from './features/virar/virar';
import type { Side } from './mql';
import type { GenerationParameters } from './parameters';
import { printSource } from './print';

const FEATURES = {
  basics,
  orders,
  customIndicators,
  indicators,
  advancedRows,
  compartments,
  telemetry,
  candles,
  candleMonitoring,
  tradingTime,
  closeAll,
  fridayClose,
  riskProtection,
  tradeManagement,
  positionCap,
  extraOrders,
  gridCap,
  grid,
  hedgeBasics,
  hedging,
  hedgeExits,
  virar,
  tradingLoop,
  manualCode,
  handlers,
} satisfies Record<string, Contribution>;

type FeatureName = keyof typeof FEATURES;

const INPUTS: FeatureName[] = [
  'basics',
  'customIndicators',
  'indicators',
  'riskProtection',
  'tradeManagement',
  'gridCap',
  'positionCap',
  'grid',
  'hedgeBasics',
  'hedging',
  'hedgeExits',
  'candleMonitoring',
];

const GLOBALS: FeatureName[] = [
  'indicators',
  'candleMonitoring',
  'advancedRows',
  'customIndicators',
  'riskProtection',
  'tradingLoop',
  'manualCode',
];

/** The telemetry stands ahead of the globals: it brings inputs of its own. */
const FUNCTIONS: FeatureName[] = [
  'orders',
  'advancedRows',
  'candles',
  'candleMonitoring',
  'tradingTime',
  'closeAll',
  'fridayClose',
  'riskProtection',
  'tradeManagement',
  'extraOrders',
  'gridCap',
  'grid',
  'hedgeBasics',
  'hedging',
  'hedgeExits',
  'virar',
  'handlers',
  'manualCode',
  'tradingLoop',
];

/**
 * The places where features meet, and who comes when: `<feature>.<step>`. A comment is written when a step follows it.
 */
const PLACES = {
  // OnInit and OnDeinit
  firstOfAll: ['compartments.init'],
  /** Another account, symbol or magic number is set. */
  forget: [
    'tradingLoop.forget',
    'advancedRows.forget',
    'candleMonitoring.closed',
    'riskProtection.forget',
    'extraOrders.forget',
    'grid.forget',
  ],
  announcements: ['riskProtection.announce', 'positionCap.announce', 'hedging.announce'],
  onInit: ['indicators.init', 'customIndicators.init', 'riskProtection.init', 'virar.init', 'manualCode.init'],
  onDeinit: [
    'telemetry.deinit',
    'virar.deinit',
    'indicators.deinit',
    'hedgeExits.deinit',
    'customIndicators.deinit',
    'manualCode.deinit',
  ],
  onTradeTransaction: ['virar.tradeTransaction', 'telemetry.tradeTransaction'],

  onTick: [
    '// Without a price and enough history nothing is done at all',
    'tradingLoop.history',
    '// Open positions: on every tick, also while new trades are blocked',
    'virar.tick',
    'hedgeExits.tick',
    'grid.takeProfits',
    'tradeManagement.tick',
    '// Each of these may end the tick',
    'fridayClose.gate',
    'riskProtection.gates',
    'gridCap.gate',
    '// New trades',
    'extraOrders.refresh',
    'hedging.tick',
    'tradingTime.gate',
    'grid.entries',
    '// Signals: once per M5 bar',
    'tradingLoop.newBar',
    'manualCode.newBar',
    'tradingLoop.refresh',
    'tradingLoop.entries',
    'tradingLoop.exits',
  ],
  /** The body of `UpdateIndicators`. */
  refresh: ['compartments.refresh', 'indicators.refresh', 'advancedRows.refresh'],

  // CheckBuyEntry and CheckSellEntry; each step may return
  beforeEntrySignal: [
    'grid.entryHold',
    'tradingLoop.onePerSide',
    'candles.entryTiming',
    'candles.patternGate',
    'positionCap.gate',
    'customIndicators.copyBuffers',
    'manualCode.declareOther',
  ],
  /** May change `buySignal` or `sellSignal`. */
  entrySignal: ['customIndicators.entryGate', 'manualCode.entry'],

  /** OldestTrade has selected one of our positions; a step may go on to the next. */
  passOver: ['hedgeBasics.passOver'],
  // CheckTrades; a step may return
  beforeExits: ['hedgeBasics.findOldest', 'candleMonitoring.checkpoints', 'candles.exitTiming'],
  otherExits: ['hedgeBasics.exit'],
  // CheckExits
  /** May change `exitSignal`. */
  exitSignal: ['manualCode.exit'],

  // OpenTrade: knows orderType, isBuy, direction, price, point, digits, lot, sl and tp; a step may return
  beforeStops: ['virar.gate'],
  stopsSet: ['manualCode.preTrade'],
  beforeSizing: ['virar.factors'],
  opened: ['virar.opened', 'candleMonitoring.opened', 'grid.opened'],
  // A grid level or a hedge, with its request ready to be sent; a step may return
  beforeGridLevel: ['virar.gridLevel'],
  beforeHedge: ['hedgeExits.beforeHedge', 'virar.hedge'],
  extraOrderOpened: ['virar.extraOrderOpened'],
  // CloseTrade
  closed: ['candleMonitoring.closed'],
  // CloseAllPositions, once nothing is left
  allClosed: ['grid.endAll', 'extraOrders.allClosed'],
} as const;

export type Place = keyof typeof PLACES;

const isOn = (feature: Contribution, c: Context): boolean => feature.on?.(c) ?? true;

function stepsAt(c: Context, place: Place, side: Side): string {
  const written: string[] = [];
  let comment = '';
  for (const entry of PLACES[place] as readonly string[]) {
    if (entry.startsWith('//')) {
      comment = `\n${entry}\n`;
      continue;
    }
    const [name, step] = entry.split('.') as [FeatureName, string];
    const feature: Contribution = FEATURES[name];
    if (!isOn(feature, c)) continue;
    const write = feature.steps?.[step];
    if (!write) throw new Error(`the feature "${name}" has no step "${step}"`);
    const text = write(c, side);
    if (!text) continue;
    written.push(comment + text);
    comment = '';
  }
  return written.join('\n');
}

const banner = (c: Context): string => {
  const name = `QV_Generator_EA_${slugOf(c)}`;
  const { hedging, gridTrading } = c.form.positionManagement;
  const subtitle = [virar.on!(c) && 'Virar v4', hedging.enabled && 'Auto Hedging', gridTrading.enabled && 'Grid'];
  return `${box(`${name}.mq5`, subtitle.filter(Boolean).join(' · ') || 'Indicator Strategy')}
#property copyright "${name}"
#property version   "3.00"
#property strict

// Settings come first, then a section for each feature, headed by a box. OnTick in the last one calls them all.`;
};

export function generateMQL5Code(form: GenerationParameters): string {
  const c: Context = {
    form,
    strategy: compileStrategy(form),
    at: (place, side = 'BUY') => stepsAt(c, place, side),
  };
  const on = (names: FeatureName[]): Contribution[] =>
    names.map((name) => FEATURES[name]).filter((feature) => isOn(feature, c));
  const functions = (names: FeatureName[]) =>
    on(names).map((feature) => {
      const text = feature.functions?.(c);
      return text && (feature.title ? `${box(feature.title)}\n${text}` : text);
    });
  return printSource([
    banner(c),
    ...on(['compartments']).map((feature) => feature.header?.(c)),
    ...on(INPUTS).map((feature) => feature.inputs?.(c)),
    ...functions(['telemetry']),
    ['//--- Global Variables (Multi-Timeframe)', ...on(GLOBALS).map((feature) => feature.globals?.(c))]
      .filter(Boolean)
      .join('\n'),
    ...functions(FUNCTIONS),
  ]);
}
