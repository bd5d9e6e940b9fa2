import { call } from '../../base/call';
import { button, input } from '../../base/components';
import { type Html, html } from '../../base/html';
import { generator } from '../manuals/generator';
import { GUIDES, SETS } from '../manuals/sets';
import { askButton, contentsEntry, printTile } from './render';

const setButton = ({ id, label }: (typeof SETS)[number]): Html =>
  html`<button type="button" class="pill help-secsw-btn" data-value="${id}" data-help-ws="${id}" aria-pressed="false"${call('helpShowSection', id)}>${label}</button>`;

const contentsPanel = (): Html => html`<nav class="manual-contents" id="helpTocPanel" aria-label="Manual Contents">
  <header><h2>Manual Contents</h2>${button('⌂ Home', { kind: 'quiet', small: true, action: call('helpGoHome') })}${button('← Back', { small: true, action: call('helpClose') })}</header>
  <div class="manual-search">${input({ type: 'search', id: 'helpSearchInput', placeholder: 'Search manual...', 'aria-label': 'Search manual' })}${button('✕', { kind: 'quiet', small: true, id: 'helpSearchClear', 'aria-label': 'Clear the search', hidden: true })}</div>
  <div class="manual-sets" id="helpSets" role="group" aria-label="Manuals">${SETS.filter(({ id }) => !GUIDES.includes(id)).map(setButton)}<small>GUIDES</small>${SETS.filter(({ id }) => GUIDES.includes(id)).map(setButton)}</div>
  <div class="manual-chapters">
    <div id="helpTocList"><p class="htoc-group">${generator.group}</p>${generator.chapters.map(({ id, number, title, listed = title }) => contentsEntry(number, html`${listed}`, call('helpNav', id)))}</div>
    <div id="helpTocListDyn" hidden></div>
  </div>
  ${button(`⬇ Download ${generator.pdf.label}`, { kind: 'quiet', id: 'helpDlManualBtn', action: call('helpDownloadManual') })}
</nav>`;

/** The Custom Build manual's beginning; its chapters come with the texts. */
const welcome = (): Html => html`<div class="manual-text manual-welcome" id="help-welcome">
  <h1>${generator.title}</h1><p>${generator.facts.join('\u00a0| ')}</p>
  <div class="actions">
    ${button('📖 Start Reading', { kind: 'primary', action: call('helpNav', 'help-sec-1') })}
    ${button('🔧 Troubleshooting', { action: call('helpNav', 'help-sec-19') })}
    ${button('📚 Glossary', { action: call('helpNav', 'help-glossary') })}
    ${button('🔍 Search', { 'data-help-search': '' })}
    ${askButton()}
  </div>
</div>
<div class="manual-text manual-tiles" id="help-quickref">${generator.tiles.map(({ icon, title, text, leadsTo }) => printTile(html`${icon}`, html`${title}`, html`${text}`, call('helpNav', leadsTo)))}</div>`;

export const helpLayer = (): Html =>
  html`<div class="cover manual" id="page-help" role="region" aria-label="Manual" hidden>
${contentsPanel()}
<div class="manual-pane" id="helpContent" tabindex="-1">
  <div class="manual-text" id="helpContentDyn" hidden></div>
  ${welcome()}
  <div class="manual-text" id="helpSearchResults" role="status" hidden><p id="helpSearchCount"></p><div id="helpSearchList"></div></div>
  <div class="manual-text" id="helpManualContent"></div>
  <button type="button" id="helpBackToTop" title="Back to top" aria-label="Back to top"${call('helpScrollTop')}>⇧</button>
</div>
</div>`;
