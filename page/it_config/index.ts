import type { Feature } from '../base/feature';
import { publish } from '../base/publish';
import { askBeforeLeaving } from '../base/unsaved';
import { itSetStyle, settleStyle } from './choice';
import { recordStartValues } from './controls';
import { wireEaName } from './ea_name';
import { wireCards } from './figures';
import { previewNames } from './preview';
import { wireRangeMarks } from './range';
import { resetEngineConfig } from './reset';
import { buildTiles } from './tiles';
import { unsavedCards } from './unsaved_cards';

export const itConfig: Feature = {
  tag: 'it_config',
  load: () => publish({ itSetStyle, resetEngineConfig, ...previewNames }),
  ready() {
    // In this order: start values are taken before anything can change one, and the tiles follow every other follower.
    recordStartValues();
    wireCards();
    wireRangeMarks();
    wireEaName();
    buildTiles();
    settleStyle();
    askBeforeLeaving(unsavedCards);
  },
};
