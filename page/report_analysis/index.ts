import type { Feature } from '../app_shell/feature';
import { recolourCharts, resetZoom, zoomChart } from './charts';
import './names';
import { avg, fmt, fmtHold, fmtK, pad2, parseDate } from './format';
import { barRow, renderRec, scoreRow } from './pieces';
import { startState } from './state';
import { _safeSet, _safeStyle, toast } from './utilities';
import { startReportPages } from './views/report_pages';
import { startRobustness } from './views/robustness';

const NAMES = {
  ...{ parseDate, avg, fmt, fmtK, fmtHold, pad2, toast, _safeSet, _safeStyle },
  ...{ renderRec, barRow, scoreRow },
  ...{ zoomChart, resetZoom },
};

export const reportAnalysis: Feature = {
  tag: 'report_analysis',
  load() {
    Object.assign(window, NAMES);
    startState();
    startReportPages();
    startRobustness();
    window.applyTheme.after('charts', recolourCharts);
  },
};
