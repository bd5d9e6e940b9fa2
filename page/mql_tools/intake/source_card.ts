import { call } from '../../base/call';
import { badge, button, card, dropZone, field, textarea } from '../../base/components';
import { byId, fill } from '../../base/dom';
import { type Html, html } from '../../base/html';
import { SA } from '../../report_analysis/state';
import { tipOf } from '../../tips';
import { isULVRGeneratedCode } from '../source/findings/own_source';
import { SOURCE_FILES } from '../source/reading/read';
import { viewOf } from '../source/reading/view_of';

/** The source card of the Load Report page. `drawCard` fills in what depends on the source. */
export const sourceCard = (): Html =>
  card({
    id: 'mql-source-card',
    title: '📄 Upload Original MQL5 Source File',
    actions: html`<span id="mql-badge"></span>`,
    body: html`<div class="source-intake">
      ${dropZone({
        id: 'mql-upload-zone',
        inputId: 'mql-file-input',
        accept: SOURCE_FILES,
        tip: tipOf('mql-file-input'),
        title: html`<span id="mql-zone-title"></span>`,
        hint: html`<span id="mql-zone-hint"></span>`,
      })}
      <div>
        ${field({
          for: 'mql-input',
          label: 'MQL5 source code',
          tip: tipOf('mql-input'),
          control: textarea({ id: 'mql-input', code: true, rows: 6 }),
        })}
        <div class="page-actions">
          ${button('✅ Confirm Source Code', { id: 'mql-confirm', action: call('mqlConfirmSource') })}
          ${button('✕ Clear', { kind: 'quiet', action: call('mqlClearSource') })}
          <span id="mql-status" role="status"></span>
        </div>
        <p id="mql-foreign" class="foreign-source" hidden>⚠ Non-ULVR file — patch heuristics tuned for QV-Roruduzev EAs</p>
      </div>
    </div>`,
  });

export const sourceBox = (): HTMLTextAreaElement => byId<HTMLTextAreaElement>('mql-input')!;

export function fillSourceBox(text: string): void {
  const box = sourceBox();
  if (text !== box.value) box.value = text;
}

export const tellStatus = (text: string): void => fill('mql-status', html`${text}`);

/** Says whether the text in the box is the confirmed source of the report on display. */
export function drawCard(): void {
  const { mqlConfirmed: isConfirmed, mqlSource: source, mqlFileName: name } = SA;
  const title = isConfirmed
    ? html`<span class="source-loaded">✅ Source loaded</span><br>${name || 'Source code entered'}`
    : 'Drop .mq5 file here or click to browse';
  const hint = isConfirmed
    ? `${source.split('\n').length} lines | ${viewOf(source).inputs.length} input parameters detected`
    : 'Supports .mq5 and .mql5 files';
  fill(
    'mql-badge',
    isConfirmed ? badge('✅ Source confirmed', 'green') : badge('REQUIRED for code generation', 'amber'),
  );
  fill('mql-zone-title', html`${title}`);
  fill('mql-zone-hint', html`${hint}`);
  byId('mql-upload-zone')!.classList.toggle('loaded', isConfirmed);
  byId('mql-confirm')!.classList.toggle('primary', !isConfirmed);
  byId('mql-foreign')!.hidden = !isConfirmed || isULVRGeneratedCode(source);
  if (!isConfirmed) tellStatus('');
}

/** Leads the trader to the card. */
export function showSourceCard(): void {
  window.showPage('anl-page-upload');
  const card = byId('mql-source-card')!;
  card.scrollIntoView({ behavior: 'smooth', block: 'center' });
  card.classList.add('wanted');
  setTimeout(() => card.classList.remove('wanted'), 2500);
}
