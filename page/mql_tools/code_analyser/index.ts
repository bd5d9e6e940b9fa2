import { byId } from '../../base/dom';
import { dayStamp } from '../../base/format';
import { publish } from '../../base/publish';
import { saveFile } from '../../base/save_file';
import { resetForms } from '../../custom_build/config/reset';
import { lePopulate } from '../logic_editor';
import { whyNoCode } from '../source/findings/no_source';
import { viewOf } from '../source/reading/view_of';
import { analysed } from './analysed';
import { clearPatch, showPresentValues, startPatch } from './patch';
import { drawReport } from './report';
import { reportText } from './report_text';
import { readSettings } from './settings';
import {
  clearSources,
  currentSource,
  currentTab,
  refreshPreview,
  type SourceTab,
  switchTab,
  UPLOADED,
  wireSources,
} from './sources';

declare global {
  interface PageNames {
    /** Chooses where the source comes from: 1 generated, 2 pasted, 3 uploaded. */
    anlSwitchTab: (tab: SourceTab) => void;
    runAnalysis: () => void;
    anlClearReport: () => void;
    anlExportReport: () => void;
    anlToggleRaw: () => void;
  }
}

const SHORTEST_SOURCE = 50;

const showStatus = (text: string): void => void (byId('anlStatus')!.textContent = text);

/** Why the source of the chosen tab cannot be analysed. */
function refusal(text: string): string | undefined {
  if (!text && currentTab() === UPLOADED) return 'Upload an .mq5 file first.';
  if (text.length < SHORTEST_SOURCE) return 'No code to analyse. Generate EA first or paste code manually.';
  return whyNoCode(text);
}

function analyse(text: string): void {
  const source = viewOf(text);
  const report = byId('anlReport')!;
  report.hidden = false;
  drawReport(source);
  analysed.source = source;
  showPresentValues(source);
  const found = `Analysis complete — ${source.inputs.length} parameters detected`;
  showStatus(found);
  report.scrollIntoView({ behavior: 'smooth', block: 'start' });
  lePopulate(source);
  window.showToast(`✅ ${found}`, 'gr');
}

function runAnalysis(): void {
  const text = currentSource();
  const refused = refusal(text);
  if (refused) {
    showStatus('');
    window.showToast(`⚠️ ${refused}`, 'rd');
    return;
  }
  try {
    analyse(text);
  } catch (error) {
    console.error('Analyser error:', error);
    const { message } = error as Error;
    window.showToast(`❌ Analysis error: ${message}`, 'rd');
    showStatus(`Error: ${message}`);
  }
}

function clearReport(): void {
  byId('anlReport')!.hidden = true;
  showStatus('');
  analysed.source = undefined;
}

async function exportReport(): Promise<void> {
  const { source } = analysed;
  if (!source) {
    window.showToast('⚠️ Run analysis first.', 'rd');
    return;
  }
  const now = new Date();
  const text = reportText(readSettings(source), source, now);
  if (await saveFile(`EA_Strategy_Report_${dayStamp(now)}.txt`, text))
    window.showToast('✅ Report exported as .txt', 'gr');
}

function clearCodeAnalyser(): void {
  clearSources();
  clearReport();
  clearPatch();
}

export function startCodeAnalyser(): void {
  wireSources();
  startPatch();
  resetForms.after('code analyser', clearCodeAnalyser);
  window.showPage.after('code preview', (id) => {
    if (id === 'page-analyser') refreshPreview();
  });
  publish({
    anlSwitchTab: switchTab,
    runAnalysis,
    anlClearReport: clearReport,
    anlExportReport: exportReport,
    anlToggleRaw: () => byId('anlRawTable')!.toggleAttribute('hidden'),
  });
}
