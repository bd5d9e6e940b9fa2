import { publish } from '../../base/publish';
import { startOutput } from './output';
import { startPlanScreen } from './plan_screen';
import { OPT } from './state';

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
