/** The advanced metrics as the Overview shows them. */

import { figure, figures, type Tone } from '../../base/components';
import { money, ratioText } from '../../base/format';
import { type Html, html } from '../../base/html';
import { verdict } from '../../base/tones';
import type { AdvancedMetrics } from '../figures/advanced';

const metricText = (value: number): string => ratioText(value, Math.abs(value) >= 1000 ? 0 : 2);
const inMoney = (value: number): string => money(value, metricText);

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
  text: (value: number) => string = metricText,
): MetricCell => ({
  label,
  value: (metrics) => text(metrics[key]),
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
  judged('Expectancy ($)', 'expectancy', [0.01, 0], 'Avg $ profit per trade', inMoney),
  judged('Tail Ratio', 'tailRatio', [1, 0.7], '95th pctile ÷ |5th pctile|'),
  judged('Avg R-Multiple', 'avgR', [0.3, 0], 'Avg P&L in units of 1R', (value) => `${metricText(value)}R`),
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
  judged('CAGR (%)', 'cagr', [20, 5], 'Annualised compound return', (value) => `${metricText(value)}%`),
  judged('Profit / Day', 'profitPerDay', [1, 0], 'Net Profit ÷ test span (days)', inMoney),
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
