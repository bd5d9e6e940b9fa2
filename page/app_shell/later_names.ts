import type { Html } from '../base/html';

/** Page-wide functions of features that are not built yet. Their own folder declares them when it comes. */
declare global {
  /** The MQL5 optimiser. */
  var OPT: { originalCode: string } | undefined;
  /** The row of the build that made the loaded report; nothing while none is known. */
  var qvxBuildRowHtml: (() => Html) | undefined;
  /** The last Strategy Lab run, and its export as "json" or "csv". */
  var PYE_LAST: object | undefined;
  var pyeExport: ((format: string) => void) | undefined;
  /** Shows the beginning of the generated source in the Code Analyser. */
  var anlRefreshPreview: (() => void) | undefined;
  var askMeClose: (() => void) | undefined;
  var helpGoHome: (() => void) | undefined;
  var anlSwitchTab: ((tab: number) => void) | undefined;
  var getBrainV4Config: (() => VirarConfig) | undefined;
  var buildBrainV4MQL: ((config: VirarConfig) => string) | undefined;
}

export interface VirarConfig {
  enabled: boolean;
  customerId: string;
  interval: number;
  warmup: number;
  min_confidence: number;
  dd_threshold: number;
  apply_lot: boolean;
  apply_sl: boolean;
  apply_tp: boolean;
  block_events: boolean;
  dd_protect: boolean;
  log_journal: boolean;
}
