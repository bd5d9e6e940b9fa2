import type { SourceView } from '../source/reading/view';
import { drawdownText, lineCount } from './sections';
import { isOff, type Settings } from './settings';

const line = (label: string, value: string | number): string => `  ${label}:`.padEnd(17) + value;

const distances = (side: string, takeProfit: string, stopLoss: string): string =>
  `${`  ${side} TP/SL:`.padEnd(16)}${takeProfit} / ${stopLoss} pips`;

const state = (source: SourceView, isOn: boolean, input: string): string =>
  isOn ? 'ENABLED' : isOff(source, input) ? 'DISABLED' : 'NOT FOUND';

const limit = (source: SourceView, isOn: boolean, input: string, text: string): string =>
  isOn ? text : isOff(source, input) ? 'Disabled' : 'not found';

/** The report as a text file. */
export const reportText = (s: Settings, source: SourceView, now: Date): string =>
  [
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
    `■ AI ENGINE:  ${state(source, s.ai, 'EnableAIEngine')}${s.ai ? ` — Confidence: ${s.aiConfidence}` : ''}`,
    '',
    `■ GRID TRADING: ${state(source, s.grid, 'EnableGridTrading')}`,
    ...(s.buyTiers.length
      ? [`  BUY tiers: ${s.buyTiers.map(({ tier, count }) => `T${tier}(${count}pos)`).join(', ')}`]
      : []),
    '',
    '■ RISK MANAGEMENT',
    line('Drawdown', limit(source, s.drawdown, 'MaxDrawdownPercent', drawdownText(s))),
    line('Daily Loss', limit(source, s.dailyLoss, 'MaxDailyLoss', s.dailyLossLimit)),
    '',
    `■ HEDGING:    ${state(source, s.hedging, 'EnableHedging')}`,
    '',
    '■ CODE STATS',
    line('Lines', lineCount(source)),
    line('Parameters', source.inputs.length),
    '',
  ].join('\n');
