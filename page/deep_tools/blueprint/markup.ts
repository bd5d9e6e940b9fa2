import { call } from '../../base/call';
import { numberedSource } from '../../base/code';
import { badge, button, card, dropZone, notice } from '../../base/components';
import { attributes, type Html, html } from '../../base/html';
import { plan } from '../../base/plan';
import { SOURCE_FILES } from '../../mql_tools/source/reading/read';
import { PAST_LOSSES } from '../../report_analysis/report_cards';
import { firstStep, pageHead } from '../head';
import type { Group } from './rules';

export const ABOUT = "Suggested changes to a Custom Build EA's settings — each one a step to test, not a tested result";

const ENGINE_NOTE = html`<strong>This report comes from an Davoduzired Aderire engine.</strong> The Blueprint has nothing to change in it: an engine's settings are tested as a set, so they are changed on the Davoduzired Aderire page and tested in the Strategy Lab. Deep Analysis shows where this backtest made and lost its money.`;

const headButtons = [
  button('📋 Copy MQL5', { id: 'btn-copy-blueprint', disabled: true, action: call('copyBlueprint') }),
  button('⬇ Download Blueprint .mq5', {
    id: 'btn-dl-blueprint',
    disabled: true,
    action: call('downloadBlueprint'),
  }),
];

const found = (): Html =>
  card({
    class: 'found',
    title: html`What the Blueprint found ${badge('', 'grey', { id: 'bp-version-badge' })}`,
    body: html`<div id="bp-rationale"></div><p class="hint" id="bp-filter-caution">${PAST_LOSSES}</p>`,
  });

/** The MQL5 code of a group of suggestions, shown once it is opened. */
const piece = (id: string, title: string): Html =>
  html`<details class="piece"><summary>${title}</summary><pre id="${id}"></pre></details>`;

const allAndNone = (switchAll: (on: boolean) => Html): Html =>
  html`${button('✅ All', { small: true, action: switchAll(true) })}${button('☐ None', { small: true, action: switchAll(false) })}`;

const group = (name: Group, title: string): Html => html`<section class="plan-group">
  <header><h3>${title}</h3><div class="group-switches">${allAndNone((on) => call('bpAllGroup', name, on))}</div></header>
  <div><div id="bp-${name}-rules"></div>${piece(`bp-${name}-code`, 'MQL5')}</div>
</section>`;

const suggestions = (): Html =>
  plan({
    id: 'bp-suggestions',
    class: 'suggested',
    title: 'Suggestions',
    actions: html`<span id="bp-suggestions-note"></span>`,
    groups: html`${group('entry', 'High Priority Changes')}${group('exit', 'Medium Priority Changes')}
      ${group('filter', 'Context — What the Trade List Shows')}
      <section class="plan-group"><header><h3>Indicator Configuration</h3></header>${piece('bp-inputs-code', 'Inputs Block')}</section>`,
  });

/** The plan of changes for the trader's own source. */
const injections = (): Html =>
  html`<div id="bp-injections-block" hidden>${plan({
    id: 'bp-injection-cards',
    class: 'blueprint-plan',
    title: 'Code Injection Plan — Structural Optimisations',
    actions: html`<span id="bp-inj-count" role="status"></span>${allAndNone((on) => call('bpSelectAllInjections', on))}`,
    columns: ['what it does'],
    groups: '',
  })}</div>`;

const code = (): Html =>
  card({
    id: 'bp-code',
    title: '⚡ Optimised Parameters / Strategy Code',
    note: html`<span id="bp-code-note"></span>`,
    actions: html`${button('↩ Apply Values to Roruduzev', { id: 'btn-reverse-apply', small: true, disabled: true, title: 'Run Deep Analysis first', action: call('raOpenReverseApply') })}
      ${button('Copy', { small: true, action: call('copyBlueprint') })}
      ${button('⬇ Download Blueprint .mq5', { id: 'bp-code-download', small: true, action: call('downloadBlueprint') })}`,
    body: html`<div class="written-source"><div id="bp-patch-log"></div>${numberedSource('bp-generated-code', 'Strategy code')}</div>`,
  });

const WHY_SOURCE =
  'To display your original source file with backtest-derived patches applied, upload your original .mq5 file below and confirm it. All original logic (AI engine, hedging, position management) is preserved — only the specific input parameter values recommended by the analysis are changed.';

export const DROP_TITLE = 'Drop your .mq5 file here or click to browse';

const invitation = (): Html => html`<section class="card bring-source" id="bp-bring-source">
  ${dropZone({
    id: 'bp-inline-dropzone',
    inputId: 'bp-inline-file-input',
    accept: SOURCE_FILES,
    title: html`<span id="bp-drop-title">${DROP_TITLE}</span>`,
    hint: 'Accepts .mq5 / .mql5 / .txt — your file stays local, nothing is uploaded to any server',
  })}
  <div><h2 class="card-title">Original .mq5 source required to display patched file</h2><p><span id="bp-own-text"></span> ${WHY_SOURCE}</p>
    <p>Or go to <button type="button" class="link"${call('bpShowSourceCard')}>Load Report → Source Code Upload</button></p></div>
</section>`;

export const blueprintPage = (): Html => html`
  ${pageHead('Strategy Blueprint', html`<p id="bp-subtitle">${ABOUT}</p>`, ...headButtons)}
  ${firstStep('bp-no-data', 'Run the Deep Analysis first — click 🧬 Deep Analysis in the sidebar.', 'Deep Analysis', 'anl-page-deep')}
  ${notice(ENGINE_NOTE, 'blue', { id: 'bp-engine-note', hidden: true })}
  <div id="bp-content"${attributes({ hidden: true })}>${found()}${injections()}${suggestions()}${code()}${invitation()}</div>`;
