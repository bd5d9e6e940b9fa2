import type { Feature } from '../base/feature';
import { publish } from '../base/publish';
import { takeNames } from '../live_monitoring/engine_names';
import { followReport } from './build_record';
import { buildEX5, downloadMQ5 } from './custom_build';
import { type PickerAction, qvMt5Act, qvMt5CopyUrl, startPicker } from './delivery';
import { engBuildEngineEX5 } from './engine_build';
import { nameWithSlug } from './ledger';
import { qvMyBuildsAgain, qvMyBuildsClose, qvMyBuildsOpen } from './my_builds';

declare global {
  interface PageNames {
    /** Compiles the chosen engine with the preset of its card. */
    engBuildEngineEX5: () => Promise<void>;
    /** Compiles the generated source, or one that the Code Analyser has patched. Done once the build is handled. */
    buildEX5: typeof buildEX5;
    downloadMQ5: () => void;
    /** Buttons of the install picker. */
    qvMt5Act: (action: PickerAction) => void;
    qvMt5CopyUrl: () => void;
    qvMyBuildsOpen: () => Promise<void>;
    qvMyBuildsClose: () => void;
    qvMyBuildsAgain: (row: number) => Promise<void>;
  }
}

import { startOptimise } from './optimise';
import { forgetBuild } from './optimise/load';
import { startUpdatePanel } from './update_panel';

export const buildClient: Feature = {
  tag: 'build_client',
  load() {
    publish({
      engBuildEngineEX5,
      buildEX5,
      downloadMQ5,
      qvMt5Act,
      qvMt5CopyUrl,
      qvMyBuildsOpen,
      qvMyBuildsClose,
      qvMyBuildsAgain,
    });
    startPicker();
    takeNames(nameWithSlug);
    followReport(forgetBuild);
    startOptimise();
    startUpdatePanel();
  },
};
