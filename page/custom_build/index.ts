import type { Feature } from '../base/feature';
import { STANDARD_LISTS } from '../strategy/condition_choices';
import { loadAdvancedRows } from './advanced_rows';
import { loadConditionRows } from './condition_rows';
import { loadConfigFile } from './config_file';
import { loadConfigReset } from './config_reset';
import { loadFollow } from './follow';
import { loadGenerate } from './generate';
import { loadGrid } from './grid';
import { loadHedgeExitRows } from './hedge_exit_rows';
import { loadHedgeTexts } from './hedge_texts';
import { loadIndicatorSlots } from './indicator_slots';
import { loadNewsCalendar } from './news_calendar';
import { loadRowParts } from './row_parts';
import { loadTimeWindows } from './time_windows';

export const customBuild: Feature = {
  tag: 'custom_build',
  load() {
    loadRowParts();
    loadConditionRows();
    loadAdvancedRows();
    loadHedgeExitRows();
    loadIndicatorSlots();
    loadTimeWindows();
    loadNewsCalendar();
    loadGrid();
    loadHedgeTexts();
    loadConfigFile();
    loadConfigReset();
    loadGenerate();
    loadFollow();
  },
  ready() {
    for (const list of STANDARD_LISTS) window.addCondition(list);
    window.advInstallSections();
    window.gridInit();
  },
};
