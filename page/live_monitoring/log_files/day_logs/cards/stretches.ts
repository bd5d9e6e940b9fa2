import { card } from '../../../../base/components';
import { type Html, html, type Value } from '../../../../base/html';
import { countText, minuteText, spanText } from '../../texts';
import { findStretches, type Stretch } from '../stretches';
import { MAX_KEPT, type Tally } from '../tally';

const SILENT =
  'The engine printed nothing in this stretch: no signal reached a gate, or the market was closed. Not a halt.';
const LARGE =
  'Large log: the first 60,000 high-volume lines are kept with their times; brakes, health and session lines are always kept.';

const printStretch = ({ from, to, kinds }: Stretch): Html =>
  html`<li><h3>${spanText(from, to, ', no trade')}</h3><p>${kinds.map(([kind, count]) => `${kind} × ${countText(count)}`).join(' · ') || SILENT}</p></li>`;

function explain(tally: Tally, entries: readonly number[] | undefined): Value {
  const { from, to } = tally;
  if (!entries)
    return 'Load the matching backtest report (Load Report) and this card explains every trade-free stretch inside the log’s span with the engine’s own events.';
  const inside = entries.filter((t) => t >= from && t <= to).length;
  if (!inside)
    return `The loaded report’s trades (${countText(entries.length)}) fall outside this log’s span (${minuteText(from)} → ${minuteText(to)}). Load the log that was written during that test or session.`;
  const stretches = findStretches(tally, entries);
  if (!stretches.length) return 'No stretch of four hours or more without a trade inside this log’s span.';
  return html`${countText(inside)} report trades fall inside the log’s span; the longest trade-free stretches and what the engine printed during them:
    <ol class="log-stretches">${stretches.map(printStretch)}</ol>
    ${tally.kept.length >= MAX_KEPT && html`<p class="log-note">${LARGE}</p>`}`;
}

/** `entries` are the times at which the loaded report's trades were opened, if there is a report. */
export function stretchesCard(tally: Tally, entries: readonly number[] | undefined): Html | undefined {
  if (tally.from > tally.to) return undefined;
  return card({
    title: '🔍 Stretches without a trade — what the engine was doing',
    body: html`<div>${explain(tally, entries)}</div>`,
  });
}
