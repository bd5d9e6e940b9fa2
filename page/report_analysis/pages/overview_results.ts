/** What the Overview says about the analysis on display. */
import { figure, figures, notice, type Tone } from '../../app_shell/components';
import { type Html, html } from '../../app_shell/html';
import type { AdvancedMetrics } from '../figures/advanced';
import type { Headline } from '../figures/headline';
import { type Month, months } from '../figures/months';
import { fixed, fmt, isLoss, isWin, signedMoney, sum } from '../format';
import { bar, signTone, verdict } from '../pieces';
import type { Analysis, Settings, Summary, Trade } from '../types';

export const headlineFigures = (line: Headline): Html =>
  figures(
    figure({ label: 'Net Profit', value: `$${fmt(line.net)}`, tone: signTone(line.net) }),
    figure({ label: 'Win Rate', value: `${line.winRate}%`, tone: verdict(Number(line.winRate), 40, 30) }),
    figure({ label: 'Profit Factor', value: line.profitFactor.toFixed(2), tone: verdict(line.profitFactor, 1.5, 1) }),
    figure({ label: 'Total Trades', value: line.totalTrades }),
    figure({ label: 'Avg Win', value: `$${fmt(line.avgWin)}`, tone: 'green' }),
    figure({ label: 'Avg Loss', value: `$${fmt(line.avgLoss)}`, tone: 'red' }),
    figure({ label: 'Sharpe Ratio', value: fixed(line.sharpe, 2) }),
    figure({
      label: 'Max Drawdown',
      value: line.drawdown ? `${line.drawdown.toFixed(1)}%` : '--',
      tone: line.drawdown ? verdict(-line.drawdown, -10, -20) : undefined,
    }),
  );

/** The trades look better than the account did by what the broker took for each deal. */
export const commissionLine = ({ commission }: Partial<Summary>): Html | false =>
  !!commission &&
  html`<p class="hint">Commissions and fees: <strong>${signedMoney(commission)}</strong>. The trades, and all that is computed from them, leave this amount out.</p>`;

function countMessage({ trades, summary }: Analysis, warnings: readonly string[]): string | undefined {
  const stated = Math.trunc(Number(summary.total_trades)) || 0;
  const missing = stated - trades.length;
  if (missing <= 2 || warnings.some((warning) => warning.includes('Trade count mismatch'))) return undefined;
  return `Trade count mismatch: MT5 reports ${stated} trades, parser reconstructed ${trades.length} (${missing} missing). Header KPIs above use MT5 ground truth and are correct. However, Trade Log, Hourly Heatmap, and Deep Analysis derive from the reconstructed ${trades.length} trades and may be incomplete. This typically indicates a partial-close strategy (e.g. ZOZA) — proper handling is planned for a future release.`;
}

export function parseWarnings(analysis: Analysis): Html | false {
  const warnings = analysis._parseWarnings ?? [];
  const all = [...warnings, countMessage(analysis, warnings)].filter((text) => text !== undefined);
  return (
    all.length > 0 &&
    notice(
      html`<strong>⚠ Parse warnings (${all.length}):</strong><ul class="warning-list">${all.map((text) => html`<li>${text}</li>`)}</ul>`,
      'amber',
    )
  );
}

export function settingsTable(settings: Settings): Html {
  const rows = Object.entries(settings);
  if (!rows.length) return html`<p class="hint">No settings detected. Upload XLSX for full settings extraction.</p>`;
  return html`<dl class="input-list">${rows.map(([name, value]) => html`<div><dt>${name}</dt><dd>${value}</dd></div>`)}</dl>`;
}

export function winLoss(trades: readonly Trade[], line: Headline, longestLoss?: string): Html {
  const [wins, losses] = [trades.filter(isWin).length, trades.filter(isLoss).length];
  return html`
    <p class="split-line"><span class="tone-green">⬆ Wins: ${wins}</span><span class="tone-red">⬇ Losses: ${losses}</span></p>
    <div class="split-bar tone-red"><span class="tone-green" style="width:${line.winRate}%"></span></div>
    ${figures(
      figure({ label: 'Wins', value: wins }),
      figure({ label: 'Losses', value: losses }),
      figure({ label: 'Win/Loss Ratio', value: losses ? Math.abs(line.avgWin / line.avgLoss).toFixed(2) : '--' }),
      figure({ label: 'Max Consec. Losses', value: longestLoss || '--' }),
    )}`;
}

const largestMonth = (list: readonly Month[], least: number) =>
  list.reduce((most, { net }) => Math.max(most, Math.abs(net)), least);

export function monthlyBars(trades: readonly Trade[]): Html {
  const list = months(trades);
  const scale = largestMonth(list, 1);
  return html`${list.map(({ month, net, n, wins }) =>
    bar(
      month,
      (Math.abs(net) / scale) * 100,
      signTone(net),
      `${((wins / n) * 100).toFixed(0)}% WR`,
      html`<span class="tone-${signTone(net)}">${signedMoney(net)}</span>`,
    ),
  )}`;
}

const metricText = (value: number, unit = ''): string =>
  Number.isFinite(value) ? `${fixed(value, Math.abs(value) >= 1000 ? 0 : 2)}${unit}` : `∞${unit}`;

interface MetricCell {
  label: string;
  value: (metrics: AdvancedMetrics) => string;
  tone?: (metrics: AdvancedMetrics) => Tone;
  hint: string | ((metrics: AdvancedMetrics) => string);
}

/** Green from the first limit on, amber from the second. */
const judged = (
  label: string,
  key: 'sortino' | 'calmar' | 'recoveryFactor' | 'expectancy' | 'tailRatio' | 'avgR' | 'cagr' | 'profitPerDay',
  [green, amber]: [number, number],
  hint: string,
  { before = '', unit = '' } = {},
): MetricCell => ({
  label,
  value: (metrics) => before + metricText(metrics[key], unit),
  tone: (metrics) => verdict(metrics[key], green, amber),
  hint,
});

const METRICS: MetricCell[] = [
  judged('Sortino Ratio', 'sortino', [1, 0.5], 'Downside-adjusted return'),
  judged('Calmar Ratio', 'calmar', [2, 1], 'CAGR ÷ Max DD%'),
  {
    label: 'Ulcer Index',
    value: ({ ulcer }) => metricText(ulcer),
    tone: ({ ulcer }) => verdict(-ulcer, -3, -8),
    hint: 'RMS of drawdowns (lower=better)',
  },
  judged('Recovery Factor', 'recoveryFactor', [3, 1], 'Net Profit ÷ Max DD$'),
  judged('Expectancy ($)', 'expectancy', [0.01, 0], 'Avg $ profit per trade', { before: '$' }),
  judged('Tail Ratio', 'tailRatio', [1, 0.7], '95th pctile ÷ |5th pctile|'),
  judged('Avg R-Multiple', 'avgR', [0.3, 0], 'Avg P&L in units of 1R', { unit: 'R' }),
  {
    label: 'Max Win Streak',
    value: ({ maxWinStreak }) => String(maxWinStreak),
    tone: () => 'green',
    hint: 'Longest consecutive wins',
  },
  {
    label: 'Max Loss Streak',
    value: ({ maxLossStreak }) => String(maxLossStreak),
    tone: () => 'red',
    hint: 'Longest consecutive losses',
  },
  judged('CAGR (%)', 'cagr', [20, 5], 'Annualised compound return', { unit: '%' }),
  judged('Profit / Day', 'profitPerDay', [1, 0], 'Net Profit ÷ test span (days)', { before: '$' }),
  {
    label: 'Test Span',
    value: ({ spanDays }) => `${spanDays.toFixed(0)} d`,
    hint: ({ spanYears }) => `${spanYears.toFixed(2)} years`,
  },
];

export const metricFigures = (metrics: AdvancedMetrics | undefined): Html =>
  metrics
    ? figures(
        METRICS.map(({ label, value, tone, hint }) =>
          figure({
            label,
            value: value(metrics),
            tone: tone?.(metrics),
            note: typeof hint === 'string' ? hint : hint(metrics),
          }),
        ),
      )
    : html`<p class="hint">No trade data.</p>`;

const MONTHS = ['Jan', 'Feb', 'Mar', 'Apr', 'May', 'Jun', 'Jul', 'Aug', 'Sep', 'Oct', 'Nov', 'Dec'];

/** Colours stand in the markup itself: the saved report takes this table as it is, without the page's styles. */
const HEAT = { green: '63, 174, 112', red: '204, 61, 53' };

function heatCell(found: Month | undefined, scale: number): Html {
  if (!found) return html`<td class="heat none">·</td>`;
  const { net, year, month } = found;
  const strength = Math.min(0.85, (Math.abs(net) / scale) * 0.85 + 0.15);
  const label = Math.abs(net) >= 1000 ? `${(net / 1000).toFixed(1)}k` : fixed(net, 0);
  const colour = `rgba(${net >= 0 ? HEAT.green : HEAT.red}, ${strength.toFixed(2)})`;
  // Pale text, as the dark theme has it, cannot be read on full green.
  const ink = net > 0 && strength > 0.65 && ';color:#10201a';
  return html`<td class="heat" style="background:${colour}${ink}" title="${`${year}-${month}: $${fmt(net)}`}">${label}</td>`;
}

export function monthlyHeatmap(trades: readonly Trade[]): Html {
  if (!trades.length) return html``;
  const list = months(trades);
  if (!list.length) return html`<p class="hint">No monthly data.</p>`;
  const scale = largestMonth(list, 0) || 1;
  const years = [...new Set(list.map(({ year }) => year))];
  const rows = years.map((year) => {
    const own = list.filter((month) => month.year === year);
    const total = sum(own.map(({ net }) => net));
    const cells = MONTHS.map((_, at) =>
      heatCell(
        own.find(({ month }) => Number(month) === at + 1),
        scale,
      ),
    );
    return html`<tr><th scope="row">${year}</th>${cells}<td class="num tone-${signTone(total)}">${signedMoney(total)}</td></tr>`;
  });
  return html`<div class="table-scroll"><table class="heatmap"><thead><tr><th>Year</th>${MONTHS.map((name) => html`<th>${name}</th>`)}<th class="num">Total</th></tr></thead><tbody>${rows}</tbody></table></div>`;
}
