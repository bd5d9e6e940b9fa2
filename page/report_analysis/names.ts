import type { Deal } from './read/deals';
import type { Trade } from './types';

type Format = typeof import('./format');
type Pieces = typeof import('./pieces');
type Utilities = typeof import('./utilities');
type LoadStatus = typeof import('./load_status');

/** What this folder lends to the whole page. */
declare global {
  var parseDate: Format['parseDate'];
  var avg: Format['avg'];
  var fmt: Format['fmt'];
  var fmtK: Format['fmtK'];
  var fmtHold: Format['fmtHold'];
  var pad2: Format['pad2'];
  var renderRec: Pieces['renderRec'];
  var barRow: Pieces['barRow'];
  var scoreRow: Pieces['scoreRow'];
  var toast: Utilities['toast'];
  var _safeSet: Utilities['_safeSet'];
  var _safeStyle: Utilities['_safeStyle'];
  var setProgress: LoadStatus['setProgress'];
  var hideProgress: LoadStatus['hideProgress'];
  var showStatus: LoadStatus['showStatus'];
  var detectBrain: typeof import('./read/brain').detectBrain;
  var _htmlTableToGrid: typeof import('./read/html_table').readTable;
  var _csvParse: typeof import('./read/csv').readCsv;
  var pairDealsRobust: (deals: readonly Deal[]) => Trade[];
  /** Added to the hours of a Strategy Lab run; reports are read as UTC without it. */
  var tzOffsetHours: number;
  var _extractPct: typeof import('./read/grid').extractPercent;
}
