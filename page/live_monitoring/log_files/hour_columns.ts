import type { Tone } from '../../base/components';
import { pad2 } from '../../base/format';
import { type Html, html } from '../../base/html';

interface HourColumn {
  tip: string;
  /** From the top down. */
  parts: [tone: Tone, count: number, isFaint?: boolean][];
}

const total = ({ parts }: HourColumn): number => parts.reduce((sum, [, count]) => sum + count, 0);

/** What happened in each hour of the day. */
export function hourColumns(columns: readonly HourColumn[]): Html {
  const busiest = Math.max(1, ...columns.map(total));
  const part = ([tone, count, isFaint]: HourColumn['parts'][number]) =>
    count > 0 &&
    html`<i class="tone-${tone}${isFaint && ' faint'}" style="height:${Math.max(2, Math.round((80 * count) / busiest))}px"></i>`;
  return html`<ol class="log-hours">${columns.map(
    (column, hour) =>
      html`<li title="${pad2(hour)}:00 — ${column.tip}"><span>${column.parts.map(part)}</span>${hour % 3 === 0 && html`<b>${pad2(hour)}</b>`}</li>`,
  )}</ol>`;
}
