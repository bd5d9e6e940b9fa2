/** What may be left of a simulated gain, which seldom repeats itself in full. */
import { badge, figureCell, notice, type Tone, table } from '../../../base/components';
import { avg, wholeMoney } from '../../../base/format';
import { type Html, html } from '../../../base/html';
import type { ToggleKey, ToggleRow } from '../toggles';
import type { ReplayStats } from '../types';

/**
 * The shares of a gain to leave out. With several toggles, a fixed share is added to their average, up to a limit: all
 * were chosen by looking at the same trades.
 */
function haircuts(active: readonly ToggleRow[]): [realistic: number, conservative: number] {
  if (active.length === 1) return [...active[0]!.haircut];
  const mean = (at: 0 | 1) => avg(active.map(({ haircut }) => haircut[at]));
  return [Math.min(mean(0) + 0.1, 0.8), Math.min(mean(1) + 0.15, 0.9)];
}

const inPercent = (share: number): string => `${Math.round(share * 100)}%`;

function warning(improvement: number, realistic: number): Html | false {
  const gained = Math.round(improvement);
  const estimate = wholeMoney(realistic);
  if (improvement > 300)
    return notice(
      `🔴 EXTREME OVERFITTING RISK: The simulated improvement of ${gained}% is almost certainly unreproducible in live trading. The Realistic estimate of ${estimate} is a more honest projection, and even this carries risk. Validate with MT5 Walk-Forward testing before trusting these numbers.`,
      'red',
      { id: 'sim-overfit-warning' },
    );
  return (
    improvement > 100 &&
    notice(
      `⚠️ HIGH OVERFIT RISK: A ${gained}% improvement suggests significant look-ahead bias. The Realistic estimate of ${estimate} accounts for this. Validate with out-of-sample testing before applying these optimisations.`,
      'amber',
      { id: 'sim-overfit-warning' },
    )
  );
}

const capital = (key: string): string => key[0]!.toUpperCase() + key.slice(1);

/** Nothing where there is no gain to discount, or no account left to make it. */
export function discounts(active: readonly ToggleRow[], before: ReplayStats, after: ReplayStats): Html | undefined {
  const gain = after.profit - before.profit;
  if (gain <= 0 || after.wiped || !active.length) return undefined;
  const [realistic, conservative] = haircuts(active);
  const scenario = (name: string, haircut: number, tone: Tone) => {
    const kept = gain * (1 - haircut);
    return [
      name,
      figureCell(wholeMoney(before.profit + kept), tone),
      figureCell(`+${wholeMoney(kept)}`),
      figureCell(inPercent(haircut)),
    ];
  };
  const improvement = before.profit ? (after.profit / before.profit - 1) * 100 : 999;
  return html`<h2 class="card-title">⚠ Discounted Views</h2>
    ${table({
      head: ['Scenario', ...['Net Profit', 'Improvement', 'Haircut'].map((name) => figureCell(name))],
      rows: [
        scenario('🟢 Optimistic (raw)', 0, 'green'),
        scenario('🟡 Realistic', realistic, 'amber'),
        scenario('🔴 Conservative', conservative, 'red'),
      ],
    })}
    ${warning(improvement, before.profit + gain * (1 - realistic))}
    <div class="reasons"><p>Haircut rationale per active filter:</p>
      ${active.map(({ key, haircut: [low, high], reason }) => html`<p>• <b>${capital(key)}</b> (${Math.round(low * 100)}–${inPercent(high)}): ${reason}</p>`)}
      <p>The discounts are fixed rules of thumb for each toggle. They are not measured from this report.</p></div>`;
}

const LISTED: readonly ToggleKey[] = [
  'hours',
  'dow',
  'hold',
  'daily',
  'profit',
  'consec',
  'lot',
  'dir',
  'tp',
  'sl',
  'maxloss',
];

export function breakdown(active: readonly ToggleRow[]): Html {
  if (!active.length) return html`<p class="hint">Enable at least one optimisation toggle to see the breakdown.</p>`;
  const rows = LISTED.flatMap((key) => active.filter((toggle) => toggle.key === key));
  return html`<ul>${rows.map(
    ({ title, isEstimated }) =>
      html`<li>${title.replace(' Limit', '')} ${isEstimated ? badge('Estimated', 'amber') : badge('As traded', 'green')} Active</li>`,
  )}</ul>`;
}
