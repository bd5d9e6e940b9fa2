import type { Feature } from '../base/feature';
import { publish } from '../base/publish';
import { startResults } from './results';
import type { Mode } from './run_types';
import { PYE } from './state';

declare global {
  interface PageNames {
    /** Flips a switch of the Lab card. */
    pyeFlip: (id: string) => void;
    pyeAutoToggle: () => void;
    pyeInit: () => Promise<void>;
    pyeEngineReset: () => void;
    pyeDataInit: (manual: boolean) => Promise<void>;
    pyeRangeClear: () => void;
    pyeGoIT: () => void;
    /** `remote`: on the build service's tick engine. */
    pyeRun: (mode: Mode, remote?: boolean) => Promise<void>;
  }
}

export const strategyLab: Feature = {
  tag: 'strategy_lab',
  load() {
    publish({ PYE });
    startResults();
  },
};
