import { publish } from '../../base/publish';
import { qvxOptOpen } from './load';
import { followEditors, qvxOptClose, qvxOptResetAll } from './panel';
import { qvxOptPropApply, qvxOptPropApplyAll } from './proposals';
import { qvxOptGenerate } from './recompile';

declare global {
  interface PageNames {
    /** Opens the build that made the report on display. */
    qvxOptOpen: () => Promise<void>;
    qvxOptClose: () => void;
    qvxOptResetAll: () => void;
    qvxOptPropApply: (index: number) => void;
    qvxOptPropApplyAll: () => void;
    qvxOptGenerate: () => Promise<void>;
  }
}

export function startOptimise(): void {
  publish({ qvxOptOpen, qvxOptClose, qvxOptResetAll, qvxOptPropApply, qvxOptPropApplyAll, qvxOptGenerate });
  followEditors();
}
