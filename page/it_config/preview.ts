/** What the trader sees of a preset before it leaves the page. */
import { call } from '../base/call';
import { button, dialog } from '../base/components';
import { hideLayer, showLayer } from '../base/dialog';
import { byId, element, setMarkup } from '../base/dom';
import { attributes, type Html, html } from '../base/html';
import { saveFile } from '../base/save_file';
import { nameOf } from './controls';
import { styleRow } from './engine_styles';
import { md5 } from './md5';
import { presetControls } from './preset';
import { rangeProblems } from './range';

declare global {
  interface PageNames {
    /** The preset that the preview showed last. */
    __engLastSet: string | undefined;
    /** "Generate EA" while the engines are on screen. */
    doGenerateEngine: () => void;
    engShowSetPreview: () => void;
    engEnsureSetModal: () => HTMLElement;
    engGroupHtml: () => Html;
    engMd5: (text: string) => string;
    engToggleRaw: () => void;
    engCloseSetModal: () => void;
    engDownloadSetText: () => void;
  }
}

const printModal = (): Html =>
  dialog({
    id: 'engSetModal',
    title: '⚡ Engine Config Preview (.set)',
    wide: true,
    close: call('engCloseSetModal'),
    body: html`<div class="eng-set-meta">
        <div class="eng-set-facts"><span id="eng-set-count"></span><code id="eng-set-md5"></code></div>
        ${button('View raw', { id: 'eng-set-rawtog', kind: 'quiet', action: call('engToggleRaw'), 'aria-controls': 'eng-set-raw' })}
        ${button('⬇ Download .set', { action: call('engDownloadSetText') })}
        ${button('🔨 Build Engine .ex5', { id: 'engBuildEngineBtn', kind: 'primary', action: call('engBuildEngineEX5') })}
      </div>
      <div class="eng-set-view"><div id="eng-set-grouped"></div><pre id="eng-set-raw" tabindex="0" hidden></pre></div>`,
  });

function engEnsureSetModal(): HTMLElement {
  const existing = byId('engSetModal');
  if (existing) return existing;
  const modal = element(printModal());
  document.body.append(modal);
  return modal;
}

interface PreviewRow {
  label: string;
  name: string;
  value: string;
  /** The value that the engine starts with, where the row holds another one. */
  start?: string;
}

const printRow = ({ label, name, value, start }: PreviewRow): Html =>
  html`<tr${attributes({ class: start !== undefined && 'modified', title: start !== undefined && `Changed. Starts at ${start || 'nothing'}.` })}><td>${label}</td><td><code>${name}</code></td><td class="eng-set-value">${value}</td></tr>`;

const printGroup = (title: string, rows: PreviewRow[], { tone, foot }: { tone?: string; foot?: string } = {}): Html =>
  html`<table class="eng-set-group${tone && ` tone-${tone}`}"><caption>${title}</caption><tbody>${rows.map(printRow)}${foot && html`<tr><td colspan="3">${foot}</td></tr>`}</tbody></table>`;

function printProblems(): Html | false {
  const problems = rangeProblems();
  if (!problems.length) return false;
  const title = `⚠ ${problems.length} invalid value${problems.length > 1 ? 's' : ''} — outside the allowed range`;
  const rows = problems.map(({ name, text, reason, min, max }) => ({
    label: 'invalid value',
    name,
    value: `${text || '(empty)'} — ${reason} (allowed ${min || '−∞'} … ${max || '∞'})`,
  }));
  const foot = 'These values are still baked exactly as typed. Correct them before building.';
  return printGroup(title, rows, { tone: 'red', foot });
}

function engGroupHtml(): Html {
  const identity = [
    { label: 'EA Slug', name: 'EA_Slug', value: window.itGetSlug() || '(unnamed)' },
    { label: 'Config Tier', name: 'Config-Tier', value: window.itGetTier() },
  ];
  const inputs = presetControls().map((control): PreviewRow => {
    const name = nameOf(control);
    const value = window.engCurVal(control);
    const start = window.engSnapDef(control, name);
    return { label: control.dataset.engLabel || name, name, value, start: start === value ? undefined : start };
  });
  return html`${printProblems()}${printGroup('Identity', identity)}${printGroup('Davoduzired Aderire', inputs)}`;
}

function showRaw(shown: boolean): void {
  const raw = byId('eng-set-raw');
  const toggle = byId('eng-set-rawtog');
  if (!raw || !toggle) return;
  raw.hidden = !shown;
  toggle.textContent = shown ? 'Hide raw' : 'View raw';
  // It stands below the groups, out of sight with a full preset.
  if (shown) raw.scrollIntoView({ block: 'start' });
}

function engShowSetPreview(): void {
  const text = window.engBuildSetText();
  window.__engLastSet = text;
  const modal = window.engEnsureSetModal();
  byId('eng-set-md5')!.textContent = `md5 ${window.engMd5(text)}`;
  byId('eng-set-count')!.textContent =
    `${presetControls().length} inputs (${styleRow(window.engWireStyle()).countLabel})`;
  setMarkup(byId('eng-set-grouped')!, window.engGroupHtml());
  byId('eng-set-raw')!.textContent = text;
  showRaw(false);
  showLayer(modal);
  modal.querySelector('.eng-set-view')!.scrollTop = 0;
}

function engCloseSetModal(): void {
  const modal = byId('engSetModal');
  if (modal) hideLayer(modal);
}

function engDownloadSetText(): void {
  const text = window.__engLastSet ?? window.engBuildSetText();
  const day = new Date().toISOString().slice(0, 10).replaceAll('-', '');
  saveFile(`QV_Engine_${day}.set`, text);
  window.toast('Engine config downloaded (.set)', 'gr');
}

export const previewNames = {
  doGenerateEngine: () => window.engShowSetPreview(),
  engShowSetPreview,
  engEnsureSetModal,
  engGroupHtml,
  engMd5: md5,
  engToggleRaw: () => showRaw(Boolean(byId('eng-set-raw')?.hidden)),
  engCloseSetModal,
  engDownloadSetText,
};
