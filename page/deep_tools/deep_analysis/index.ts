import { byId } from '../../base/dom';
import { hookable } from '../../base/hookable';
import { publish } from '../../base/publish';
import { followAnalysis, SA } from '../../report_analysis/state';
import { dropSteps, later } from '../chain';
import { DA, forgetFindings } from '../state';

declare global {
  interface PageNames {
    runDeepAnalysis: () => void;
  }
}

/** Draws every section; the Blueprint and the simulator follow it. */
export const buildDeepResults = hookable(() => {});

function runDeepAnalysis(): void {
  if (!SA.loaded) {
    window.toast('Load a backtest report first', 'rd');
    return;
  }
  dropSteps();
  later(150, () => {
    buildDeepResults();
    DA.ran = true;
  });
}

/** Another report is on display, or none. */
function restart(): void {
  dropSteps();
  forgetFindings();
  byId<HTMLButtonElement>('btn-run-deep')!.disabled = !SA.loaded;
  byId('deep-no-data')!.hidden = SA.loaded;
  byId('deep-running')!.hidden = true;
  byId('deep-results')!.hidden = true;
}

export function startDeepAnalysis(): void {
  publish({ runDeepAnalysis });
  followAnalysis('deep analysis', { loaded: restart, switched: restart, clear: restart });
}
