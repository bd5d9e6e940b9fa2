/** What the trader sees of a preset before it leaves the page. */
import { call } from '../base/call';
import { button, dialog } from '../base/components';
import { hideLayer, showLayer } from '../base/dialog';
import { byId, element, setMarkup } from '../base/dom';
import { attributes, type Html, html } from '../base/html';
import { saveFile } from '../base/save_file';
import { nameOf, settingsLevel, startValue, valueText } from './controls';
import { itGetSlug } from './ea_name';
import { styleRow } from './engine_styles';
import { md5 } from './md5';
import { engBuildSetText, engWireStyle, presetControls } from './preset';
import { rangeProblems } from './range';

declare global {
  interface PageNames {
    /** "Generate EA" while the engines are on screen. */
    doGenerateEngine: () => void;
    engToggleRaw: () => void;
    engCloseSetModal: () => void;
    engDownloadSetText: () => void;
  }
}

const printModal = (): Html =>
  dialog({
    id: 'engSetModal',
    title: '⚡ Engine Config Preview (.set)',
    size: 'wide',
    close: call('engCloseSetModal'),
    body: html`<div class="eng-set-meta">
        <div class="eng-set-facts"><span id="eng-set-count"></span><code id="eng-set-md5"></code></div>
        ${button('View raw', { id: 'eng-set-rawtog', kind: 'quiet', action: call('engToggleRaw'), 'aria-controls': 'eng-set-raw' })}
        ${button('⬇ Download .set', { action: call('engDownloadSetText') })}
        ${button('🔨 Build Engine .ex5', { id: 'engBuildEngineBtn', kind: 'primary', action: call('engBuildEngineEX5') })}
      </div>
      <div class="eng-set-view"><div id="eng-set-grouped"></div><pre id="eng-set-raw" tabindex="0" hidden></pre></div>`,
  });

/** Made when it is first needed. */
function previewDialog(): HTMLElement {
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

function printGroups(): Html {
  const identity = [
    { label: 'EA Slug', name: 'EA_Slug', value: itGetSlug() || '(unnamed)' },
    { label: 'Config Tier', name: 'Config-Tier', value: settingsLevel() },
  ];
  const inputs = presetControls().map((control): PreviewRow => {
    const name = nameOf(control);
    const value = valueText(control);
    const start = startValue(control);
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

/** The preset that the preview shows, and that its download saves. */
let shownPreset = '';

function doGenerateEngine(): void {
  shownPreset = engBuildSetText();
  const modal = previewDialog();
  byId('eng-set-md5')!.textContent = `md5 ${md5(shownPreset)}`;
  byId('eng-set-count')!.textContent = `${presetControls().length} inputs (${styleRow(engWireStyle()).countLabel})`;
  setMarkup(byId('eng-set-grouped')!, printGroups());
  byId('eng-set-raw')!.textContent = shownPreset;
  showRaw(false);
  showLayer(modal);
  modal.querySelector('.eng-set-view')!.scrollTop = 0;
}

function engCloseSetModal(): void {
  const modal = byId('engSetModal');
  if (modal) hideLayer(modal);
}

function engDownloadSetText(): void {
  const day = new Date().toISOString().slice(0, 10).replaceAll('-', '');
  saveFile(`QV_Engine_${day}.set`, shownPreset);
  window.toast('Engine config downloaded (.set)', 'gr');
}

const engToggleRaw = (): void => showRaw(Boolean(byId('eng-set-raw')?.hidden));

export const previewNames = { doGenerateEngine, engToggleRaw, engCloseSetModal, engDownloadSetText };
