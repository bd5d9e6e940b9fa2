import { publish } from '../../base/publish';
import { startOutput } from './output';
import { OPT } from './state';

declare global {
  interface PageNames {
    /** The MQL5 optimiser: its source, its plan and what it wrote. */
    OPT: typeof OPT;
  }
}

export function startOptimiser(): void {
  publish({ OPT });
  startOutput();
}
