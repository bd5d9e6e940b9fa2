/** The three places from which a source can come: generated, pasted or uploaded. */
import { sourceOf } from '../../base/code';
import { byId } from '../../base/dom';
import { wireDropZone } from '../../base/drop_zone';
import { markPill, showPane } from '../../base/panes';
import { whyNoCode } from '../source/findings/no_source';
import { refuseLongPaste } from '../source/long_paste';
import { cleanSource, isSourceFile, sourceReader } from '../source/reading/read';

export const NOTHING_GENERATED = 'No code generated yet — click ⚡ Generate EA first.';
const SHORTEST_FILE = 20;
const PREVIEW = 300;

export type SourceTab = 1 | 2 | 3;
export const UPLOADED: SourceTab = 3;

let tab: SourceTab = 1;
let uploaded = '';
const readUpload = sourceReader();

export const currentTab = (): SourceTab => tab;

const pasted = () => byId<HTMLTextAreaElement>('anlManualCode')!;

const READERS: Record<SourceTab, () => string> = {
  1: () => sourceOf('output'),
  2: () => pasted().value,
  3: () => uploaded,
};

export const currentSource = (): string => cleanSource(READERS[tab]()).trim();

export function switchTab(chosen: SourceTab): void {
  tab = chosen;
  const card = byId('anlSources')!;
  showPane(card, `anlSource${chosen}`);
  markPill(card, String(chosen));
  if (chosen === 1) refreshPreview();
}

const beginning = (source: string): string =>
  source.length > PREVIEW ? `${source.slice(0, PREVIEW)}\n...(${source.length} chars total)` : source;

export function refreshPreview(): void {
  const preview = byId('anlGeneratedPreview');
  if (!preview) return;
  const source = READERS[1]().trim();
  preview.textContent = source.length > 10 ? beginning(source) : NOTHING_GENERATED;
}

function showUpload(status: string, preview: string): void {
  byId('anlUploadStatus')!.textContent = status;
  byId('anlUploadPreview')!.textContent = preview;
  byId('anlUploadPreview')!.hidden = !preview;
  byId('anlUploadZone')!.classList.toggle('loaded', preview !== '');
}

async function takeFile(file: File): Promise<void> {
  const refuse = (message: string) => window.showToast(message, 'rd');
  if (!isSourceFile(file.name)) {
    refuse('⚠️ Please upload an .mq5 or .mql5 file');
    return;
  }
  try {
    const source = await readUpload(file);
    if (source === undefined) return;
    const reason = whyNoCode(source);
    if (source.length < SHORTEST_FILE) refuse('⚠️ File appears empty or unreadable');
    else if (reason) refuse(`❌ ${reason}`);
    else keepUpload(file.name, source);
  } catch {
    refuse('❌ Could not read file');
  }
}

function keepUpload(name: string, source: string): void {
  uploaded = source;
  const size = `${source.length.toLocaleString()} chars, ${source.split('\n').length.toLocaleString()} lines`;
  showUpload(`✅ ${name}  (${size})`, beginning(source));
  window.showToast(`✅ ${name} loaded — click Analyse Code`, 'gr');
}

/** Puts the card back to how the page opens: nothing pasted, nothing uploaded, the first tab. */
export function clearSources(): void {
  pasted().value = '';
  uploaded = '';
  void readUpload();
  showUpload('', '');
  switchTab(1);
}

export function wireSources(): void {
  wireDropZone(byId('anlUploadZone')!, ([file]) => void takeFile(file!));
  refuseLongPaste(pasted());
}
