import { bar } from '../../../base/bars';
import { badge, card } from '../../../base/components';
import { sum } from '../../../base/format';
import { type Html, html } from '../../../base/html';
import type { Category } from '../../vocabulary/rules';
import { type KindRow, kindRows } from '../kind_rows';
import type { Tally } from '../tally';
import { countText } from '../texts';

function printRow({ label, count, isTrouble, details }: KindRow, most: number): Html {
  const share = (some: number) => Math.max(2, (100 * some) / most);
  const tone = isTrouble ? 'red' : 'blue';
  const name = html`<span${isTrouble && html` class="tone-red"`}>${label}</span>`;
  return html`${bar(name, share(count), tone, countText(count))}
    ${details.length > 0 && html`<div class="log-details">${details.map(([detail, some]) => bar(detail, share(some), tone, countText(some)))}</div>`}`;
}

export function kindCard(tally: Tally, category: Category, title: string): Html {
  const rows = kindRows(tally, category);
  const happened = rows.filter(({ count }) => count > 0);
  const silent = rows.filter(({ count }) => !count).map(({ label }) => label);
  return card({
    title,
    actions: badge(countText(sum(happened.map(({ count }) => count)))),
    class: 'log-kinds',
    body: html`${happened.map((row) => printRow(row, happened[0]!.count))}
      ${rows.length === 0 && html`<p class="log-note">Nothing of this kind in the log.</p>`}
      ${silent.length > 0 && html`<p class="log-note">Active, never fired: ${silent.join(', ')}</p>`}`,
  });
}
