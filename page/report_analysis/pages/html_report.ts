/** The report that the Overview saves: one file with all that it shows, for any browser. */

import type { Tone } from '../../base/components';
import { money, twoDecimals } from '../../base/format';
import { type Html, html, raw } from '../../base/html';
import { signTone, verdict } from '../../base/tones';
import type { AdvancedMetrics } from '../figures/advanced';
import { deepestFall } from '../figures/deepest_fall';
import { headline } from '../figures/headline';
import { tally } from '../figures/tally';
import type { Analysis } from '../types';
import { monthlyHeatmap } from './heatmap';
import { ofProfit, savedMetrics } from './overview_metrics';
import { costsNote, sharpeText } from './overview_results';
import { testedPeriod, testedSymbol } from './report_head';
import { runWarnings } from './warnings';

const STYLE = raw(`
body { margin: 0; background: #eef1f2; color: #1a2122; font: 13px/1.5 system-ui, sans-serif; }
main { max-width: 1100px; margin: 24px auto; padding: 32px; box-sizing: border-box; background: #fff; box-shadow: 0 1px 6px #0002; }
h1 { margin: 0; font-size: 22px; }
h2 { margin: 28px 0 10px; font-size: 15px; }
.subtitle, small { color: #55615f; }
.grid { display: grid; grid-template-columns: repeat(4, 1fr); gap: 10px; }
.cell { padding: 10px 12px; border: 1px solid #dfe3e1; border-radius: 5px; }
.cell span, .cell small { display: block; }
.cell strong { font-size: 18px; font-variant-numeric: tabular-nums; }
.accent { color: #0b6271; }
.green, .tone-green { color: #14693a; }
.amber { color: #7c5000; }
.red, .tone-red { color: #a92a24; }
.charts { display: grid; grid-template-columns: 1fr 1fr; gap: 12px; }
.charts figure { margin: 0; }
.charts img { width: 100%; max-width: 520px; }
figcaption { color: #55615f; font-size: 12px; text-align: center; }
table { width: 100%; border-collapse: collapse; font-variant-numeric: tabular-nums; }
th, td { padding: 4px 6px; text-align: center; }
.heatmap td, .heatmap th { border: 1px solid #fff; }
.settings td { border-bottom: 1px solid #dfe3e1; text-align: left; overflow-wrap: anywhere; }
.settings tr:nth-child(even) { background: #f5f7f6; }
.settings td + td { font-family: ui-monospace, Consolas, monospace; text-align: right; }
.notice { margin-top: 12px; padding: 10px 12px; border-left: 3px solid #a92a24; background: #fdf1f0; }
.notice ul { margin: 4px 0 0; padding-left: 20px; }
footer { margin-top: 32px; padding-top: 12px; border-top: 1px solid #dfe3e1; color: #55615f; font-size: 11px; text-align: center; }
@media print { body { background: none; } main { margin: 0; padding: 0; box-shadow: none; } }
`);

const DISCLAIMER = 'Past backtest performance is not indicative of future results. Trading involves risk.';

const cell = (label: string, value: string | number, colour: Tone | 'accent' | '' = '', hint = ''): Html =>
  html`<div class="cell"><span>${label}</span><strong class="${colour}">${value}</strong>${hint && html`<small>${hint}</small>`}</div>`;

function keyFigures({ trades, summary }: Analysis, metrics: AdvancedMetrics): Html {
  const { net, winRate, profitFactor, sharpe } = headline(trades, summary);
  const { wins, losses } = tally(trades);
  const fall = deepestFall(trades, summary);
  return html`<div class="grid">${[
    cell('Net Profit', money(net), signTone(net), costsNote(summary)),
    cell('Win Rate', `${winRate}%`, verdict(Number(winRate), 40, 30)),
    cell('Profit Factor', twoDecimals(profitFactor)),
    cell('Sharpe Ratio', sharpeText(sharpe)),
    cell('Total Trades', trades.length),
    cell('Wins', wins, 'green'),
    cell('Losses', losses, 'red'),
    cell(
      'Max Drawdown',
      `${metrics.maxDDPct.toFixed(1)}%`,
      'red',
      `In % of the profit. The ${fall.of} fell by ${fall.percent.toFixed(1)}%`,
    ),
  ]}</div>`;
}

/** The Overview's charts, by their canvas. */
const CHART_ROWS = [
  ['Equity Curve & Drawdown', ['pnl-chart', 'P&L curve'], ['dd-chart', 'Drawdown underwater']],
  ['Distribution Analysis', ['return-chart', 'Return distribution'], ['r-chart', 'R-multiple distribution']],
  ['Stability & Trade Behaviour', ['sharpe-chart', 'Rolling Sharpe'], ['hold-pnl-chart', 'Hold time vs P&L']],
] as const;

type ChartName = (typeof CHART_ROWS)[number][1 | 2][0];

/** `picture` gives a chart as an address; without one its half of the row stays empty. */
export function htmlReport(
  analysis: Analysis,
  metrics: AdvancedMetrics,
  picture: (chart: ChartName) => string | null,
): string {
  const { trades, summary, settings } = analysis;
  const title = `${testedSymbol(summary) || 'Strategy'} — Backtest Report`;
  const image = ([chart, about]: readonly [ChartName, string]) => {
    const address = picture(chart);
    return html`<figure>${address && html`<img src="${address}" alt="${about}"><figcaption>${about}</figcaption>`}</figure>`;
  };
  const inputs = Object.entries(settings);
  return html`<!doctype html>
<html lang="en">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>${title}</title>
<style>${STYLE}</style>
</head>
<body>
<main>
<h1>${title}</h1>
<p class="subtitle">Generated by VA-Dedorora · ${new Date().toLocaleString(undefined, { hourCycle: 'h23' })} · ${trades.length} trades · ${summary._symbols ? testedPeriod(analysis).dates : summary.period}</p>
<h2>Key Performance Indicators</h2>
${keyFigures(analysis, metrics)}
${runWarnings(analysis)}
<h2>Advanced Metrics</h2>
<div class="grid">${savedMetrics(metrics).map(({ label, value, hint }) => cell(label, value, 'accent', hint))}</div>
${ofProfit}
${CHART_ROWS.map(([heading, left, right]) => html`<h2>${heading}</h2>\n<div class="charts">${image(left)}${image(right)}</div>\n`)}
<h2>Monthly P&amp;L Heatmap</h2>
${monthlyHeatmap(trades)}
${
  inputs.length > 0 &&
  html`<h2>Strategy Settings</h2>
<table class="settings">${inputs.map(([name, value]) => html`<tr><td>${name}</td><td>${String(value)}</td></tr>\n`)}</table>`
}
<footer><strong>VA-Dedorora</strong> · ${DISCLAIMER}</footer>
</main>
</body>
</html>
`.text;
}
