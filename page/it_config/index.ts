import type { Feature } from '../base/feature';
import { publish } from '../base/publish';
import { askBeforeLeaving } from '../base/unsaved';
import { tellAfterExport } from '../custom_build/config/file';
import { resetForms } from '../custom_build/config/reset';
import { generateCustomBuild } from '../custom_build/generate';
import { itSetStyle, settleStyle } from './choice';
import { recordStartValues } from './controls';
import { wireEaName } from './ea_name';
import { wireCards } from './figures';
import { previewNames } from './preview';
import { wireRangeMarks } from './range';
import { resetEngineConfig } from './reset';
import { buildTiles } from './tiles';
import { cardsNotExported, unsavedCards } from './unsaved_cards';
import { keepUnsavedCards } from './unsaved_copy';

declare global {
  interface PageNames {
    /** "Generate EA" makes the product last worked on. False after a failure, of which the user has been told. */
    doGenerate: () => boolean;
  }
}

function doGenerate(): boolean {
  if (window.__activeMode !== 'it') return generateCustomBuild();
  window.doGenerateEngine();
  return true;
}

export const itConfig: Feature = {
  tag: 'it_config',
  load() {
    publish({ itSetStyle, resetEngineConfig, doGenerate, ...previewNames });
    resetForms.after('engines', resetEngineConfig);
  },
  ready() {
    // The order matters: start values are recorded before anything can change them, and `settleStyle` chooses the first
    // engine once its tile exists to show the choice.
    recordStartValues();
    wireCards();
    wireRangeMarks();
    wireEaName();
    buildTiles();
    settleStyle();
    askBeforeLeaving(unsavedCards);
    tellAfterExport(cardsNotExported);
    keepUnsavedCards();
  },
};
