import { publish } from '../../base/publish';
import { OPT } from '../state';
import { startOutput } from './output';
import { startPlanScreen } from './plan_screen';

declare global {
  interface PageNames {
    /** The MQL5 optimiser: its source, its plan and what it wrote. */
    OPT: typeof OPT;
  }
}

export function startOptimiser(): void {
  publish({ OPT });
  startPlanScreen();
  startOutput();
}
