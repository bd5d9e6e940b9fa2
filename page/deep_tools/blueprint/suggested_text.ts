/** The suggested changes as a text to read and to copy from. */
import { percentOf, twoDecimals } from '../../base/format';
import { boxed, RULER } from '../../ea_codegen/comment_box';
import { oneLine } from '../../ea_codegen/mql';
import { headline } from '../../report_analysis/figures/headline';
import { testedPeriod, testedSymbol } from '../../report_analysis/pages/report_head';
import { isWin } from '../../report_analysis/trade';
import type { Analysis } from '../../report_analysis/types';
import type { BlueprintPatch } from '../value_patch';

type Report = Pick<Analysis, 'trades' | 'summary'>;

export const symbolOf = ({ summary }: Report): string => oneLine(summary.symbol || 'XAUUSD');

/** "XAUUSD", or "5 symbols" of an account history. */
export const testedOn = ({ summary }: Report): string => oneLine(testedSymbol(summary) || 'XAUUSD');

/** "401 trades", "63% WR" and "PF=1.42": figures that tell in generated texts which report they are from. */
export const reportFigures = ({ trades, summary }: Report): string[] => [
  `${trades.length} trades`,
  `${Math.round(percentOf(trades.filter(isWin).length, trades.length))}% WR`,
  `PF=${twoDecimals(headline(trades, summary).profitFactor)}`,
];

const HEADINGS = [
  ['h', '[HIGH PRIORITY]'],
  ['m', '[MEDIUM]'],
] as const;

const printChange = (heading: string, { cat, title, why, code }: BlueprintPatch): string[] => [
  '',
  `// ${heading} ${oneLine(`${cat}: ${title}`)}`,
  `// Reason: ${oneLine(oneLine(why).slice(0, 120))}`,
  code,
];

/** Lists the suggested changes for an Expert Advisor of many parts, which already has these settings. */
export function suggestedChanges(report: Report, patches: readonly BlueprintPatch[]): string {
  const [count, ...rates] = reportFigures(report);
  const tested = [testedOn(report), oneLine(testedPeriod(report).period)].filter(Boolean).join(' ');
  return [
    RULER,
    boxed('Suggested setting changes — VA-Dedorora'),
    boxed(`Generated from: ${tested} backtest data`),
    boxed([count, rates.join(' | ')].join(' | ')),
    boxed(),
    boxed('HOW TO USE:'),
    boxed('These are changes to input values only. Enter them on the'),
    boxed('Custom Build pages or on the Inputs tab in MetaTrader 5, and'),
    boxed('test each one before use. Nothing else in the EA changes.'),
    RULER,
    '',
    '// ── Suggested changes (fixed steps to test, not tested results) ──',
    ...HEADINGS.flatMap(([priority, heading]) =>
      patches.filter((patch) => patch.priority === priority).flatMap((patch) => printChange(heading, patch)),
    ),
    '',
    '// ── Summary of the suggested changes ────────────────────────────',
    ...patches.map(({ param, from, to }, at) => `// ${at + 1}. ${oneLine(`${param}: ${from} → ${to}`)}`),
  ].join('\n');
}
