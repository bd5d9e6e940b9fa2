/** What the trader sees of a preset before it leaves the page. */

import { call } from '../base/call';
import { changes } from '../base/code';
import { button, dialog, facts, notice } from '../base/components';
import { hideLayer, showLayer } from '../base/dialog';
import { all, byId, element, fill } from '../base/dom';
import { dayStamp } from '../base/format';
import { type Html, html } from '../base/html';
import { saveFile } from '../base/save_file';
import {
  type Control,
  cardOf,
  findControl,
  leadTo,
  nameOf,
  settingsLevel,
  shownValue,
  startValue,
  valueText,
} from './controls';
import { itGetSlug } from './ea_name';
import { styleRow } from './engine_styles';
import { md5 } from './md5';
import { engBuildSetText, engWireStyle, presetControls } from './preset';
import { type RangeProblem, rangeProblems } from './range';
import { settingsAreSaved, settingsOf } from './unsaved_cards';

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
    title: html`⚡ Engine Config Preview (.set)<span id="eng-set-engine"></span>`,
    size: 'full',
    close: call('engCloseSetModal'),
    body: html`<div id="eng-set-check"></div>
      <div class="eng-set-view" tabindex="0" autofocus role="region" aria-label="Preset">
        <div id="eng-set-grouped"></div><pre id="eng-set-raw" hidden></pre>
      </div>`,
    footer: html`${button('📦 My builds', { kind: 'quiet', class: 'aside-action', action: call('qvMyBuildsOpen') })}
      ${button('View raw', { id: 'eng-set-rawtog', kind: 'quiet', action: call('engToggleRaw'), 'aria-controls': 'eng-set-raw' })}
      ${button('⬇ Download .set', { action: call('engDownloadSetText') })}
      ${button('🔨 Build Engine .ex5', { id: 'engBuildEngineBtn', kind: 'primary', action: call('engBuildEngineEX5') })}`,
  });

/** Made when it is first needed. */
function previewDialog(): HTMLElement {
  const existing = byId('engSetModal');
  if (existing) return existing;
  const modal = element(printModal());
  document.body.append(modal);
  modal.addEventListener('click', ({ target }) => {
    // A change leads to its row, which the raw text would hide.
    if ((target as Element).closest('.changes a')) showRaw(false);
    const link = (target as Element).closest<HTMLElement>('[data-leads-to]');
    if (!link) return;
    engCloseSetModal();
    leadTo(findControl(engWireStyle(), link.dataset.leadsTo!));
  });
  return modal;
}

const rowId = (control: Control): string => `eng-set-${nameOf(control)}`;
const caption = (control: Control): string => control.ariaLabel ?? '';

const printProblem = ({ name, text, reason, min, max }: RangeProblem): Html =>
  html`<p>invalid value <button type="button" class="link" data-leads-to="${name}"><code>${name}</code></button><br>${text || '(empty)'} — ${reason}${(min || max) && ` (allowed ${min || '−∞'} … ${max || '∞'})`}</p>`;

function printProblems(): Html | undefined {
  const problems = rangeProblems();
  if (!problems.length) return undefined;
  const fate = problems.some(({ refusal }) => refusal)
    ? 'No engine is built with a percentage outside its range, or with a figure that reads otherwise than it looks; other values are baked exactly as typed.'
    : 'These values are still baked exactly as typed.';
  return notice(
    html`<strong>⚠ ${problems.length} invalid value${problems.length > 1 && 's'} — outside the allowed range</strong>
      ${problems.map(printProblem)}
      <p class="hint">${fate} Correct them before building.</p>`,
    'red',
  );
}

/** Whether a control no longer has the engine's own value. */
const differs = (control: Control): boolean => valueText(control) !== startValue(control);

function printChanges(controls: readonly Control[]): Html {
  const changed = controls.filter(differs);
  const list = changed.map((control) => ({
    name: html`<span title="${caption(control)}">${nameOf(control)}</span>`,
    from: shownValue(control, startValue(control) ?? '') || '(empty)',
    to: shownValue(control, valueText(control)) || '(empty)',
    at: rowId(control),
  }));
  const count = changed.length || 'No';
  return html`<h3>${count} parameter${changed.length !== 1 && 's'} changed</h3>${changes(list)}`;
}

/** What to look at before building. */
const printCheck = (controls: readonly Control[], preset: string): Html =>
  html`${printProblems()}${printChanges(controls)}
    <h3>Identity</h3>
    ${facts([
      ['EA Slug', itGetSlug() || '(unnamed)'],
      ['Config Tier', settingsLevel()],
    ])}
    <p class="hint" id="eng-set-count">${controls.length} inputs (${styleRow(engWireStyle()).countLabel})</p>
    <code class="hint" id="eng-set-md5">md5 ${md5(preset)}</code>`;

const printRow = (control: Control): Html =>
  html`<div id="${rowId(control)}" class="input-row${differs(control) && ' changed'}"><span class="cut" title="${caption(control)}">${nameOf(control)}</span><b class="cut" title="${valueText(control)}">${valueText(control)}</b></div>`;

/** Prints the inputs in the groups of their card, under its headings. */
function printGroups(controls: readonly Control[]): Html {
  const printGroup = (panel: HTMLElement) => {
    const rows = controls.filter((control) => panel.contains(control));
    return rows.length > 0 && html`<div><h4>${panel.ariaLabel}</h4>${rows.map(printRow)}</div>`;
  };
  const printSection = (section: HTMLElement) => {
    const books = section.querySelector('.eng-books');
    const groups = all('.eng-panel', section).map(printGroup);
    return html`<section class="inputs-in"><h3>${section.ariaLabel}</h3><div class="input-groups${books && ' books'}">${groups}</div></section>`;
  };
  const sections = all('.card:has(.eng-panel)', cardOf(engWireStyle())!);
  return html`${sections.map(printSection)}`;
}

function showRaw(shown: boolean): void {
  const raw = byId('eng-set-raw');
  if (!raw) return;
  raw.hidden = !shown;
  byId('eng-set-grouped')!.hidden = shown;
  byId('eng-set-rawtog')!.textContent = shown ? 'Hide raw' : 'View raw';
  raw.parentElement!.scrollTop = 0;
}

/** What the preview shows, and its download saves. */
let shown = { preset: '', style: engWireStyle(), settings: '' };

function doGenerateEngine(): void {
  const style = engWireStyle();
  shown = { preset: engBuildSetText(), style, settings: settingsOf(style) };
  const modal = previewDialog();
  const controls = presetControls();
  fill('eng-set-check', printCheck(controls, shown.preset));
  fill('eng-set-grouped', printGroups(controls));
  byId('eng-set-raw')!.textContent = shown.preset;
  byId('eng-set-engine')!.textContent = ` — ${styleRow(style).name}`;
  showLayer(modal);
  showRaw(false);
}

function engCloseSetModal(): void {
  const modal = byId('engSetModal');
  if (modal) hideLayer(modal);
}

async function engDownloadSetText(): Promise<void> {
  const { preset, style, settings } = shown;
  const day = dayStamp().replaceAll('-', '');
  if (!(await saveFile(`QV_Engine_${day}.set`, preset))) return;
  settingsAreSaved(style, settings);
  window.toast('Engine config downloaded (.set)', 'gr');
}

const engToggleRaw = (): void => showRaw(Boolean(byId('eng-set-raw')?.hidden));

export const previewNames = { doGenerateEngine, engToggleRaw, engCloseSetModal, engDownloadSetText };
