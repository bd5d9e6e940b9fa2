import type { SourceView } from '../source/reading/view';
import { drawdownText, lineCount } from './sections';
import type { Settings } from './settings';

const line = (label: string, value: string | number): string => `  ${label}:`.padEnd(17) + value;

const distances = (side: string, takeProfit: string, stopLoss: string): string =>
  `${`  ${side} TP/SL:`.padEnd(16)}${takeProfit} / ${stopLoss} pips`;

const state = (isOn: boolean): string => (isOn ? 'ENABLED' : 'DISABLED');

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
    `■ AI ENGINE:  ${s.ai ? `ENABLED — Confidence: ${s.aiConfidence}` : 'DISABLED'}`,
    '',
    `■ GRID TRADING: ${state(s.grid)}`,
    ...(s.buyTiers.length
      ? [`  BUY tiers: ${s.buyTiers.map(({ tier, count }) => `T${tier}(${count}pos)`).join(', ')}`]
      : []),
    '',
    '■ RISK MANAGEMENT',
    line('Drawdown', s.drawdown ? drawdownText(s) : 'Disabled'),
    line('Daily Loss', s.dailyLoss ? s.dailyLossLimit : 'Disabled'),
    '',
    `■ HEDGING:    ${state(s.hedging)}`,
    '',
    '■ CODE STATS',
    line('Lines', lineCount(source)),
    line('Parameters', source.inputs.length),
    '',
  ].join('\n');
