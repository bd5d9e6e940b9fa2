/** The impact simulator: what the backtest's trades would have made under other rules. */
import { byId } from '../../base/dom';
import { publish } from '../../base/publish';
import { followAnalysis } from '../../report_analysis/state';
import { clearTicks } from './controls';
import { clearOutput, clearOutputOfOtherSource, startOutput } from './output';
import { simInit, simRecalc } from './screen';
import { forgetReplay } from './state';

export { simInit };

declare global {
  interface PageNames {
    simReset: () => void;
  }
}

function simReset(): void {
  clearTicks();
  clearOutput();
  simRecalc();
  window.toast('↺ Simulator reset');
}

/** Runs when another report comes on display. It is replayed once Deep Analysis has run, or the page is opened. */
function restart(): void {
  forgetReplay();
  clearOutput();
  byId('sim-no-data')!.hidden = false;
  byId('sim-no-trades')!.hidden = true;
  byId('sim-content')!.hidden = true;
}

function clear(): void {
  clearTicks();
  restart();
}

export function startSimulator(): void {
  publish({ simReset });
  startOutput();
  byId('sim-toggles')!.addEventListener('input', simRecalc);
  followAnalysis('impact simulator', { loaded: restart, switched: restart, clear });
  window.showPage.after('impact simulator', (id) => {
    if (id !== 'anl-page-simulator') return;
    clearOutputOfOtherSource();
    simInit();
  });
}
