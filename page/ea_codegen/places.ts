/**
 * The places where features meet, and who comes when: `<feature>.<step>`. A comment is written when a step follows it.
 */
export const PLACES = {
  // OnInit and OnDeinit
  firstOfAll: ['compartments.init'],
  /** The broker has the symbol. */
  symbolFound: ['unitCheck.init'],
  /** In use, and counted in the symbol's unit. */
  distances: ['tradingLoop.distances', 'grid.distances', 'hedging.distances'],
  /** Another account, symbol or magic number is set. */
  forget: [
    'orders.forget',
    'tradingLoop.forget',
    'advancedRows.forget',
    'candleMonitoring.closed',
    'ownPositions.forget',
    'grid.endAll',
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
  onTradeTransaction: ['riskProtection.tradeTransaction', 'virar.tradeTransaction', 'telemetry.tradeTransaction'],

  onTick: [
    '// Without a price and enough history nothing is done at all',
    'tradingLoop.history',
    '// Open positions: on every tick, also while new trades are blocked',
    'virar.tick',
    'hedgeExits.tick',
    'grid.takeProfits',
    'tradeManagement.tick',
    'tradingLoop.refusedCloses',
    '// Each of these may end the tick',
    'fridayClose.gate',
    'ownPositions.gate',
    'gridCap.gate',
    '// New trades',
    'hedging.tick',
    'tradingTime.gate',
    'grid.entries',
    '// Signals: once per M5 bar',
    'tradingLoop.newBar',
    'manualCode.newBar',
    'tradingLoop.refresh',
    'advancedRows.signals',
    'tradingLoop.entries',
    'tradingLoop.exits',
  ],
  /** Behind the look at what is open, and ahead of all that waits until it `isSettled`. */
  limits: ['riskProtection.gates'],
  /** One more of our positions is known, at the place `i`: a new one, or after a restart all of them. */
  positionFollowed: ['hedgeBasics.recall'],
  /** The terminal's pieces do not fit together yet: in this tick nothing opens. */
  unsettled: ['riskProtection.unsettled', 'grid.unsettled'],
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
  /** The trade may be open all the same. */
  answerLost: ['candleMonitoring.closed', 'grid.answerLost'],
  opened: ['virar.opened', 'candleMonitoring.opened', 'grid.opened'],
  // A grid level or a hedge, with its request ready to be sent; a step may return
  beforeGridLevel: ['virar.gridLevel'],
  beforeHedge: ['hedgeExits.beforeHedge', 'virar.hedge'],
  extraOrderOpened: ['virar.extraOrderOpened'],
  // ReportClose
  closed: ['candleMonitoring.closed'],
  // CloseAllPositions, once nothing is left
  allClosed: ['grid.endAll'],
} as const;

export type Place = keyof typeof PLACES;
