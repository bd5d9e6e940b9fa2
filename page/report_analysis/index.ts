import { recolourCharts } from '../base/charts/chart';
import type { Feature } from '../base/feature';
import { publish } from '../base/publish';
import { startLoads } from './finalise';
import { startIntake } from './intake';
import { NAMES } from './names';
import { startSlots } from './slots';
import { startState } from './state';
import { startBrain } from './views/brain';
import { startCompare } from './views/compare';
import { startExports } from './views/exports';
import { startOverview } from './views/overview';
import { startReportPages } from './views/report_pages';
import { startRobustness } from './views/robustness';
import { startTradeLog } from './views/trade_log';

const PARTS = [
  startState,
  startIntake,
  startLoads,
  startSlots,
  startOverview,
  startBrain,
  startExports,
  startTradeLog,
  startReportPages,
  startRobustness,
  startCompare,
];

export const reportAnalysis: Feature = {
  tag: 'report_analysis',
  load() {
    publish(NAMES);
    for (const start of PARTS) start();
    window.applyTheme.after('charts', recolourCharts);
  },
};
