import type { SourceView } from '../source/reading/view';
import { drawdownText, lineCount } from './sections';
import { type Settings, type Switch, stateOf } from './settings';

const line = (label: string, value: string | number): string => `  ${label}:`.padEnd(17) + value;

const distances = (side: string, takeProfit: string, stopLoss: string): string =>
  `${`  ${side} TP/SL:`.padEnd(16)}${takeProfit} / ${stopLoss} pips`;

/** The report as a text file. */
export function reportText(s: Settings, source: SourceView, now: Date): string {
  const state = (key: Switch) => ({ on: 'ENABLED', off: 'DISABLED', unknown: 'NOT FOUND' })[stateOf(s, source, key)];
  const limit = (key: Switch, on: string) => ({ on, off: 'Disabled', unknown: 'not found' })[stateOf(s, source, key)];
  return [
    '',
    '  ULVREN PRO — STRATEGY VERIFICATION REPORT',
    `  Generated: ${now.toLocaleString()}`,
    '',
    '',
    '■ BASIC PARAMETERS',
    line('Symbol', s.symbol),
    line('Lot Size', s.lot),
    line('Magic Number', s.magic),
    line('Direction', s.direction),
    distances('BUY ', s.buyTP, s.buySL),
    distances('SELL', s.sellTP, s.sellSL),
    '',
    `■ INDICATORS (${s.indicators.length} active)`,
    `  ${s.indicators.join(', ')}`,
    '',
    `■ TIMEFRAMES: ${s.timeframes.join(', ')}`,
    '',
    `■ AI ENGINE:  ${state('ai')}${s.ai ? ` — Confidence: ${s.aiConfidence}` : ''}`,
    '',
    `■ GRID TRADING: ${state('grid')}`,
    ...(s.buyTiers.length
      ? [`  BUY tiers: ${s.buyTiers.map(({ tier, count }) => `T${tier}(${count}pos)`).join(', ')}`]
      : []),
    '',
    '■ RISK MANAGEMENT',
    line('Drawdown', limit('drawdown', drawdownText(s))),
    line('Daily Loss', limit('dailyLoss', s.dailyLossLimit)),
    '',
    `■ HEDGING:    ${state('hedging')}`,
    '',
    '■ CODE STATS',
    line('Lines', lineCount(source)),
    line('Parameters', source.inputs.length),
    '',
  ].join('\n');
}
