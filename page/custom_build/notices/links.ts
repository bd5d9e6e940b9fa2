import { call } from '../../base/call';
import { listed } from '../../base/format';
import { type Html, html } from '../../base/html';

/** Leads to a setting of the forms. */
export const link = ({ name, place }: { name: string; place: string }): Html =>
  html`<button type="button" class="link"${call('showSetting', place)}>${name}</button>`;

/** "BUY exits and SELL exits", each a link. */
export function links(subjects: readonly Parameters<typeof link>[0][]): Html {
  let next = 0;
  const parts = listed.formatToParts(subjects.map(({ name }) => name));
  return html`${parts.map(({ type, value }) => (type === 'element' ? link(subjects[next++]!) : value))}`;
}
