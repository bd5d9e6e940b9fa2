import { call } from '../../base/call';
import { badge, button, card, dropZone, helpIf, pills, table, textarea } from '../../base/components';
import { type Html, html, type Value } from '../../base/html';
import { tipOf } from '../../tips';
import { logicEditorCard } from '../logic_editor/markup';
import { SOURCE_FILES } from '../source/reading/read';
import { patchCard } from './patch/markup';
import { NOTHING_GENERATED, type SourceTab } from './sources';

const SOURCES: [tab: SourceTab, label: string, pane: Html][] = [
  [
    1,
    '⚡ Use Generated Code',
    html`<p class="hint">The code of your last click on “Generate EA” is analysed.</p>
      <pre class="source-start" id="anlGeneratedPreview">${NOTHING_GENERATED}</pre>`,
  ],
  [
    2,
    '📋 Paste Code Manually',
    html`<p class="hint">Paste any MQL5 EA code here for analysis. The analyser will extract all detectable settings.${helpIf(tipOf('anlManualCode'))}</p>
      ${textarea({
        id: 'anlManualCode',
        code: true,
        rows: 8,
        'aria-label': 'MQL5 source',
        placeholder:
          '// Paste your MQL5 code here...\ninput string TradeSymbol = "XAUUSD";\ninput double LotSize = 0.10;',
      })}`,
  ],
  [
    3,
    '📁 Upload .mq5 File',
    html`<p class="hint">An Expert Advisor by any author, as MetaEditor saves it.</p>
      ${dropZone({
        id: 'anlUploadZone',
        inputId: 'anlFileInput',
        accept: SOURCE_FILES,
        tip: tipOf('anlFileInput'),
        title: 'Drop .mq5 file here or click to browse',
        hint: 'Supports .mq5 and .mql5 files',
      })}
      <p class="upload-status" id="anlUploadStatus" role="status"></p>
      <pre class="source-start" id="anlUploadPreview" hidden></pre>`,
  ],
];

const introCard = card({
  title: 'Strategy Analyser',
  actions: badge('Verification Report', 'blue'),
  note: 'Shows what an Expert Advisor is set to do, as its source says it, so that you can check it before it trades.',
  body: html`<ol class="analyser-steps"><li>Generate the EA first</li><li>Press “Analyse Code”</li><li>Review the report, or paste any external MQL5 code for analysis</li></ol>`,
});

const sourceCard = card({
  id: 'anlSources',
  title: 'MQL5 Code Source',
  body: html`
    ${pills(
      'Where the source comes from',
      SOURCES.map(([tab, label]) => ({ label, value: String(tab), on: tab === 1, action: call('anlSwitchTab', tab) })),
    )}
    ${SOURCES.map(([tab, , pane]) => html`<div class="source-pane" data-pane="anlSource${tab}"${tab !== 1 && html` hidden`}>${pane}</div>`)}
    <div class="page-actions">
      ${button('🔬 Analyse Code', { kind: 'outline', action: call('runAnalysis') })}
      ${button('⬇ Export Report', { action: call('anlExportReport') })}
      ${button('✕ Clear', { kind: 'quiet', action: call('anlClearReport') })}
      <span class="page-note" id="anlStatus" role="status"></span>
    </div>`,
});

/** The parts of the report in their order; the list above them leads to each. */
const PARTS: [id: string, name: string, part: () => Value][] = [
  [
    'anlSummary',
    'Strategy Summary',
    () =>
      html`${card({
        title: 'Strategy Summary',
        actions: html`<span id="anlScore">${badge('—')}</span>`,
        body: html`<div class="analyser-tiles" id="anlTiles"></div><ul class="analyser-remarks" id="anlRemarks"></ul>`,
      })}${card({ body: html`<div class="findings" id="anlFindings"></div>` })}`,
  ],
  ['anlPatchPart', 'Edit & Patch Parameters', patchCard],
  ['anlLogic', 'Logic Editor', logicEditorCard],
  [
    'anlParameters',
    'All Detected Input Parameters',
    () =>
      card({
        title: 'All Detected Input Parameters',
        actions: button('Toggle', { small: true, action: call('anlToggleRaw') }),
        body: html`<div id="anlRawTable" hidden>${table({ head: ['Type', 'Parameter Name', 'Value', 'Remark'], rows: [], bodyId: 'anlInputs' })}</div>`,
      }),
  ],
];

export const codeAnalyserPage = (): Html => html`${introCard}${sourceCard}
<div id="anlReport" hidden>
  <nav class="jumps" aria-label="Parts of the report">${PARTS.map(([id, name]) => html`<a href="#${id}">${name}</a>`)}</nav>
  ${PARTS.map(([id, , part]) => html`<div class="analyser-part" id="${id}">${part()}</div>`)}
</div>`;
