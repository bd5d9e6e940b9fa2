import { barRow, scoreRow } from '../base/bars';
import { avg, fmt, fmtHold, fmtK, pad2, parseDate } from '../base/format';
import { renderRec } from '../base/recommendations';
import { hideProgress, setProgress, showStatus } from './load_status';
import { detectBrain } from './read/brain';
import { readCsv } from './read/csv';
import { type Deal, pairDeals } from './read/deals';
import { extractPercent } from './read/grid';
import { readTable } from './read/html_table';
import type { Trade } from './types';

/** What this folder lends to the whole page. */
export const NAMES = {
  parseDate,
  avg,
  fmt,
  fmtK,
  fmtHold,
  pad2,
  renderRec,
  barRow,
  scoreRow,
  setProgress,
  hideProgress,
  showStatus,
  detectBrain,
  _extractPct: extractPercent,
  _htmlTableToGrid: readTable,
  _csvParse: readCsv,
  pairDealsRobust: (deals: readonly Deal[]): Trade[] => pairDeals(deals).trades,
  /** Added to the hours of a Strategy Lab run; reports are read as UTC without it. */
  tzOffsetHours: 0,
};

type Names = typeof NAMES;

declare global {
  interface PageNames extends Names {}
}
