import { notice } from '../base/components';
import { byId } from '../base/dom';
import { several } from '../base/format';
import { atOnce, type Steps } from '../base/give_way';
import { html } from '../base/html';
import { publish } from '../base/publish';
import { resetForms } from '../custom_build/config/reset';
import { isLabRun } from './lab_run';
import { finishProgress, setProgress, showStatus } from './load_status';
import { warningList } from './pages/warnings';
import { saveCurrentToSlot } from './slots';
import { emptyAnalysis, followersHoldSomething, noSource, SA, tellFollowers, tellInSteps } from './state';
import type { Snapshot } from './types';

declare global {
  interface PageNames {
    /** Ends every load, of a report as of a Strategy Lab run, once its results stand in `SA`. */
    anlFinalizeLoad: typeof anlFinalizeLoad;
    /** Empties the Analyser but for the comparison slots. */
    resetAnalyser: (skipConfirm?: boolean, skipNav?: boolean) => void;
  }
}

const markLoaded = (loaded: boolean) => byId('drop-zone')?.classList.toggle('loaded', loaded);

function reportResult(name: string, { trades, settings, _parseWarnings: warnings = [] }: Snapshot): void {
  const [mark, tone] = trades.length ? ['✅', 'gr'] : ['⚠', 'yl'];
  const loaded = html`${mark} Loaded ${trades.length} trades from <strong>${name}</strong>`;
  if (!warnings.length) {
    showStatus(loaded, tone);
    window.toast(`${mark} Report loaded — ${trades.length} trades`, tone);
    return;
  }
  const heading = several(warnings.length, `${isLabRun(settings) ? 'Strategy Lab' : 'parse'} warning`);
  showStatus(html`${loaded}${notice(warningList(heading, warnings), 'amber')}`, 'yl');
  window.toast(`⚠ Report loaded with ${several(warnings.length, 'warning')}`, 'yl');
}

/** The user may have gone elsewhere while the report was read, where the Analyser's sidebar is missing. */
function openOverview(): void {
  if (!SA.loaded) return;
  if (window.__activeWs !== 'analyser') window.go('analyser');
  window.showPage('anl-page-overview');
}

const ACTS = ['pointerdown', 'keydown', 'wheel', 'input'];

/** In a moment, for those who wait for it: who goes on working keeps the page. */
function openOverviewSoon(): void {
  const acted = new AbortController();
  const { signal } = acted;
  for (const act of ACTS) window.addEventListener(act, () => acted.abort(), { capture: true, passive: true, signal });
  const page = document.querySelector('.ps.active');
  setTimeout(() => {
    if (!signal.aborted && page?.matches('.active')) openOverview();
    acted.abort();
  }, 600);
}

/** `opens`: whether to lead the user to the Overview. The source goes with the report that it belongs to. */
export function* finalise(name: string, opens = true, keepsSource = false): Steps {
  setProgress(90, 'Building analysis...');
  Object.assign(SA, { loaded: true, _loadedFileName: name, ...(!keepsSource && noSource()) });
  markLoaded(true);
  tellFollowers('loaded');
  // Before the first pause, in which another slot could come on display.
  const analysis = { ...SA };
  try {
    saveCurrentToSlot(name);
  } catch (error) {
    console.error('saveCurrentToSlot:', error);
  }
  yield* tellInSteps('draw');
  finishProgress();
  reportResult(name, analysis);
  if (opens) openOverviewSoon();
}

export const anlFinalizeLoad = (name: string, opens?: boolean, keepsSource?: boolean): void =>
  atOnce(finalise(name, opens, keepsSource));

/** How many resets there were: a file given before a reset must not appear after it. */
export let resets = 0;

function resetAnalyser(skipConfirm = false, skipNav = false): void {
  const something = SA.loaded || followersHoldSomething();
  const question = 'Reset everything? This will clear the loaded report and MQL5 code.';
  if (!skipConfirm && something && !confirm(question)) return;
  resets++;
  Object.assign(SA, emptyAnalysis(), { loaded: false, page: 0, source: '' });
  showStatus('');
  markLoaded(false);
  tellFollowers('clear');
  if (skipNav) return;
  window.showPage('anl-page-upload');
  window.toast('🔄 Analyser reset — ready for new report');
}

export function startLoads(): void {
  publish({ anlFinalizeLoad, resetAnalyser });
  resetForms.after('report', () => resetAnalyser(true, true));
}
