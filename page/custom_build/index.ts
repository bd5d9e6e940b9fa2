import type { Feature } from '../app_shell/feature';
import { loadAdvancedRows } from './advanced_rows';
import { loadConditionRows, STANDARD_LISTS } from './condition_rows';
import { loadFollow } from './follow';
import { loadGrid } from './grid';
import { loadRowParts } from './row_parts';

export const customBuild: Feature = {
  tag: 'custom_build',
  load() {
    loadRowParts();
    loadConditionRows();
    loadAdvancedRows();
    loadGrid();
    loadFollow();
  },
  ready() {
    for (const list of STANDARD_LISTS) window.addCondition(list);
    window.advInstallSections();
    window.gridInit();
  },
};
