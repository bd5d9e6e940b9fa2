import type { Feature } from '../base/feature';
import { publish } from '../base/publish';
import { setLayout, settleStyle, styleNames, wireStyle } from './choice';
import { controlNames } from './controls';
import { slugNames, wireEaName } from './ea_name';
import { figureNames, wireCards } from './figures';
import { presetNames } from './preset';
import { previewNames } from './preview';
import { wireRangeMarks } from './range';
import { resetNames } from './reset';
import { buildTiles } from './tiles';

export const itConfig: Feature = {
  tag: 'it_config',
  load() {
    publish({
      ...styleNames,
      ...controlNames,
      ...figureNames,
      ...presetNames,
      ...previewNames,
      ...resetNames,
      ...slugNames,
    });
    setLayout();
  },
  ready() {
    // In this order: start values are taken before anything can change one, and the tiles follow every other follower.
    wireCards();
    window.engSnapDefaults4e2();
    wireRangeMarks();
    wireEaName();
    wireStyle();
    buildTiles();
    settleStyle();
  },
};
