import type { Feature } from '../app_shell/feature';
import { recolourCharts } from './charts';
import './names';
import { startLoads } from './finalise';
import { avg, fmt, fmtHold, fmtK, pad2, parseDate } from './format';
import { startIntake } from './intake';
import { hideProgress, setProgress, showStatus } from './load_status';
import { barRow, renderRec, scoreRow } from './pieces';
import { detectBrain } from './read/brain';
import { readCsv } from './read/csv';
import { type Deal, pairDeals } from './read/deals';
import { extractPercent } from './read/grid';
import { readTable } from './read/html_table';
import { startSlots } from './slots';
import { startState } from './state';
import { _safeSet, _safeStyle, toast } from './utilities';
import { startBrain } from './views/brain';
import { startCompare } from './views/compare';
import { startExports } from './views/exports';
import { startOverview } from './views/overview';
import { startReportPages } from './views/report_pages';
import { startRobustness } from './views/robustness';
import { startTradeLog } from './views/trade_log';

/** What this folder lends to the whole page: names.ts has the types. */
const NAMES = {
  parseDate,
  avg,
  fmt,
  fmtK,
  fmtHold,
  pad2,
  toast,
  _safeSet,
  _safeStyle,
  renderRec,
  barRow,
  scoreRow,
  detectBrain,
  _extractPct: extractPercent,
  _htmlTableToGrid: readTable,
  _csvParse: readCsv,
  pairDealsRobust: (deals: readonly Deal[]) => pairDeals(deals).trades,
  setProgress,
  hideProgress,
  showStatus,
  tzOffsetHours: 0,
};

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
    Object.assign(window, NAMES);
    for (const start of PARTS) start();
    window.applyTheme.after('charts', recolourCharts);
  },
};
