/** Draws a manual from its tables, each time it is shown. */
import { call } from '../../base/call';
import { button } from '../../base/components';
import { fill } from '../../base/dom';
import { attributes, type Html, html, raw } from '../../base/html';
import { SETS } from '../manuals/sets';
import { divider, printChapter } from './chapter';
import type { HelpChapter, HelpHeader } from './tables';

export const contentsEntry = (number: string, title: Html, lead: Html): Html =>
  html`<button type="button" class="htoc-item"${lead}><span class="htoc-num">${number}</span><span class="htoc-title">${title}</span></button>`;

export const askButton = (): Html =>
  button('Something not working? Zud Or', {
    kind: 'quiet',
    title: 'Type it, add a screenshot or attach your logs',
    action: call('askMeOpen'),
  });

export const printTile = (icon: Html, title: Html, text: Html, lead: Html): Html =>
  html`<button type="button"${lead}><i>${icon}</i><b>${title}</b><span>${text}</span></button>`;

const leadTo = (chapter?: string): Html => attributes({ 'data-help-id': chapter });

/** The beginning of a manual. Its texts are markup already, so they are not escaped. */
const printHeader = ({ title, sub, tiles }: HelpHeader, first?: HelpChapter): Html =>
  html`<div class="manual-welcome">
    <h1>${raw(title)}</h1><p>${raw(sub)}</p>
    <div class="actions">${button('📖 Start Reading', { kind: 'primary', action: leadTo(first?.id) })}${button('🔍 Search', { 'data-help-search': '' })}${askButton()}</div>
    ${tiles.length > 0 && html`<div class="manual-tiles">${tiles.map((tile) => printTile(raw(tile.icon), raw(tile.title), raw(tile.desc), leadTo(tile.target)))}</div>`}
  </div>`;

export function helpRenderSet(set: string): void {
  const chapters = window.HELP[set] ?? [];
  const header = window.HELP_META[set];
  const group = SETS.find(({ id }) => id === set)?.group;
  fill(
    'helpTocListDyn',
    html`<p class="htoc-group">${group}</p>${chapters.map(({ id, title }, at) => contentsEntry(String(at + 1), raw(title), leadTo(id)))}`,
  );
  fill(
    'helpContentDyn',
    html`${header && printHeader(header, chapters[0])}<p class="hsr-none" id="helpNoChapter" role="status" hidden></p>${chapters.map(
      ({ id, title, body }, at) =>
        html`${at > 0 && divider}${printChapter(id, String(at + 1), raw(title), raw(window.HELP_BODIES[id] || body))}`,
    )}`,
  );
}
