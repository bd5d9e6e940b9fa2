import { barTrack } from '../../../../base/bars';
import { badge, card } from '../../../../base/components';
import { sum } from '../../../../base/format';
import { type Html, html, type Value } from '../../../../base/html';
import type { Category } from '../../../vocabulary/meanings';
import { countText } from '../../texts';
import { type KindRow, kindRows } from '../kind_rows';
import type { Tally } from '../tally';

function printRow({ label, count, isTrouble, details }: KindRow, most: number): Html {
  const tone = isTrouble ? 'red' : 'blue';
  const row = (name: Value, some: number) =>
    html`<div class="log-kind"><span>${name}</span>${barTrack(Math.max(2, (100 * some) / most), tone, countText(some))}</div>`;
  return html`${row(isTrouble ? html`<span class="tone-red">${label}</span>` : label, count)}
    ${details.length > 0 && html`<div class="log-details">${details.map(([detail, some]) => row(detail, some))}</div>`}`;
}

export function kindCard(tally: Tally, category: Category, title: string): Html {
  const rows = kindRows(tally, category);
  const happened = rows.filter(({ count }) => count > 0);
  const silent = rows.filter(({ count }) => !count).map(({ label }) => label);
  return card({
    title,
    actions: badge(countText(sum(happened.map(({ count }) => count)))),
    body: html`${happened.map((row) => printRow(row, happened[0]!.count))}
      ${rows.length === 0 && html`<p class="log-note">Nothing of this kind in the log.</p>`}
      ${silent.length > 0 && html`<p class="log-note">Active, never fired: ${silent.join(', ')}</p>`}`,
  });
}
