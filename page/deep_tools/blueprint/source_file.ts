/** Takes a source that the trader drops on the Blueprint's page, and saves or copies the code that the page shows. */
import { copyText } from '../../base/copy_text';
import { byId, fill } from '../../base/dom';
import { wireDropZone } from '../../base/drop_zone';
import { html } from '../../base/html';
import { mqlRequireSource, takeFile } from '../../mql_tools/intake/confirm';
import { saveChanged } from '../../mql_tools/save_changed';
import { SA } from '../../report_analysis/state';
import { DA } from '../state';
import { hasSource } from './display';
import { DROP_TITLE } from './markup';

async function take(file: File): Promise<void> {
  fill('bp-drop-title', html`⏳ Reading ${file.name}...`);
  await takeFile(file, 'File appears empty or unreadable');
  fill('bp-drop-title', html`${DROP_TITLE}`);
}

export const wireSourceDrop = (): void => wireDropZone(byId('bp-inline-dropzone')!, ([file]) => void take(file!));

export async function downloadBlueprint(): Promise<void> {
  if (!mqlRequireSource('Strategy Blueprint')) return;
  if (!DA.blueprintCode) {
    window.toast('Run Deep Analysis first to generate the blueprint', 'rd');
    return;
  }
  const base = (SA.mqlFileName || 'strategy').replace(/\.mq[l5]+$/i, '');
  const name = `${base}_Blueprint_${hasSource() ? 'Patched' : 'Generated'}.mq5`;
  if (await saveChanged(name, DA.blueprintCode, SA.mqlSource)) window.toast(`Downloaded ${name}`, 'gr');
}

export async function copyBlueprint(): Promise<void> {
  if (DA.blueprintCode && (await copyText(DA.blueprintCode))) window.toast('✅ Blueprint copied', 'gr');
}
