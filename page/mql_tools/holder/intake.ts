/** The optimiser's own way in: a source to plan with, which is confirmed later. */
import { notice, type Tone } from '../../base/components';
import { byId, fill } from '../../base/dom';
import { type Html, html, type Value } from '../../base/html';
import { OPT } from '../optimiser/state';
import { isMQLComplete, validateMQL } from '../source/checks';
import { isULVRGeneratedCode } from '../source/own_source';
import { cleanSource, sourceReader } from '../source/read';
import { SourceView } from '../source/view';
import { parseMQL, unconfirm } from './confirm';
import { sourceBox } from './source_card';
import { tellSourceFollowers } from './state';

const box = () => byId<HTMLTextAreaElement>('opt-mql-input')!;

const tell = (...remarks: [text: Value, tone: Tone][]): void =>
  fill('opt-mql-load-status', html`${remarks.map(([text, tone]): Html => notice(text, tone))}`);

/** Takes the source of the box. Whether it did is the result. */
export function loadMQLFromText(): boolean {
  const text = cleanSource(box().value).trim();
  if (!text) {
    tell(['⚠️ No code entered', 'amber']);
    return false;
  }
  if (text !== box().value) box().value = text;
  const source = new SourceView(text);
  if (!isMQLComplete(source)) {
    tell([
      '❌ Incomplete EA file — missing inputs or #property block. Upload your FULL original .mq5 file, not a code fragment or optimiser output.',
      'red',
    ]);
    window.toast('❌ Incomplete EA — upload the full original .mq5 file', 'rd');
    return false;
  }
  OPT.originalCode = text;
  sourceBox().value = text;
  unconfirm();
  parseMQL();
  tellSourceFollowers();
  const warnings = validateMQL(source);
  const ready = `✅ Code ready — ${text.split('\n').length} lines, ${warnings.length} warnings`;
  tell(
    [warnings.length ? `${ready}: ${warnings.join('; ')}` : ready, warnings.length ? 'amber' : 'green'],
    ...(isULVRGeneratedCode(text) ? [] : [FOREIGN]),
  );
  return true;
}

const FOREIGN: [string, Tone] = [
  '⚠ Non-ULVR file loaded — Optimiser patches are tuned for QV-Roruduzev EAs. You may get fewer applicable changes. Review each patch carefully before applying.',
  'amber',
];

const read = sourceReader();

async function takeFile(file: File): Promise<void> {
  const text = await read(file).catch(() => window.toast('❌ Could not read file', 'rd'));
  if (text === undefined) return;
  box().value = text;
  if (loadMQLFromText()) OPT.filename = file.name.replace(/\.(mq5|mqh|txt|rtf)$/i, '_optimised.mq5');
}

export function startIntake(): void {
  const chooser = byId<HTMLInputElement>('mql-file-upload')!;
  byId('opt-mql-choose')!.addEventListener('click', () => chooser.click());
  chooser.addEventListener('change', () => {
    const file = chooser.files?.[0];
    // The same file can be chosen again.
    chooser.value = '';
    if (file) void takeFile(file);
  });
}

/** Nothing is loaded any more. */
export function clearIntake(): void {
  void read();
  box().value = '';
  tell();
}
