import { card, type Tone } from '../../../../base/components';
import { type Html, html } from '../../../../base/html';
import { hourColumns } from '../../hour_columns';
import { countText } from '../../texts';
import { HOURLY, type HourCounts, type Tally } from '../tally';

const LOOKS: Record<keyof HourCounts, [tone: Tone, legend: string]> = {
  entries: ['blue', 'entries'],
  gates: ['amber', 'gates / shadowed'],
  brakes: ['red', 'brakes'],
  execution: ['violet', 'execution'],
};

export function hoursCard({ hours }: Tally): Html | undefined {
  if (!hours.some((counts) => HOURLY.some((category) => counts[category]))) return undefined;
  const columns = hours.map((counts) => ({
    tip: HOURLY.map((category) => `${category} ${countText(counts[category])}`).join(', '),
    parts: HOURLY.map((category): [Tone, number] => [LOOKS[category][0], counts[category]]),
  }));
  return card({
    title: '🕓 When the engine decided — by hour of the log’s clock',
    body: html`<p class="log-legend">${HOURLY.map((category) => html`<span class="tone-${LOOKS[category][0]}">■</span> ${LOOKS[category][1]} `)}</p>
      ${hourColumns(columns)}`,
  });
}
