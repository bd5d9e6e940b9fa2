import { drawChart } from '../../base/charts/chart';
import { byId, fill } from '../../base/dom';
import { several } from '../../base/format';
import { html } from '../../base/html';
import { resultOf } from '../../report_analysis/figures/series';
import { SA } from '../../report_analysis/state';
import { testedReport } from '../../report_analysis/tested_inputs';
import { depositOf } from '../report/deposit';
import { isOfCustomBuild } from '../report/own_distance';
import { pipOf } from '../report/price_units';
import { reportKind } from '../report/report_kind';
import { dayTickOf, fillIn, losingDays, readToggles, tickOf } from './controls';
import { drawNotes, drawReportNotes } from './notes';
import { withOtherLots } from './other_lots';
import { entryOrder, replay, replayStats } from './replay';
import { SIM } from './state';
import { activeToggles, settingsOf } from './toggles';
import type { Toggles } from './types';
import { equityCurves } from './views/curve';
import { breakdown, discounts } from './views/discounts';
import { kpis, summaryNote } from './views/results';
import { heatmap, leftByHour, sessions, tradeSummary, weekdays } from './views/times';

/** Shows the simulator, or what is missing. Returns whether there are trades to replay. */
export function showContent(): boolean {
  const hasTrades = SA.trades.length > 0;
  byId('sim-no-data')!.hidden = SA.loaded;
  byId('sim-no-trades')!.hidden = !SA.loaded || hasTrades;
  byId('sim-content')!.hidden = !hasTrades;
  return hasTrades;
}

/** Hides what writes a preset when the report comes from an engine, and returns whether it does. */
export function showEngineGate(): boolean {
  const isEngine = reportKind() === 'engine';
  for (const id of ['sim-btn-set-sel', 'sim-btn-set-all']) byId(id)!.hidden = isEngine;
  byId('sim-engine-note')!.hidden = !isEngine;
  if (isEngine) byId('sim-mql-output')!.hidden = true;
  return isEngine;
}

/** Shows a notice when the toggles have changed since the files below the views were written. */
export function showOutdated(toggles: Toggles): void {
  byId('sim-outdated')!.hidden = SIM.writtenWith === settingsOf(toggles);
}

/** Plays the trades again under the toggles as they stand, and draws every view. */
export function simRecalc(): void {
  if (!SA.trades.length) return;
  const toggles = readToggles();
  const active = activeToggles(toggles);
  const all = entryOrder(SA.trades);
  const left = replay(all, toggles, SA.summary._severalSymbols ? 0 : pipOf(SA));
  const deposit = depositOf(SA.summary);
  const [allResults, leftResults] = [all.map(resultOf), left.map(({ _adjPnl }) => _adjPnl)];
  const before = replayStats(allResults, deposit);
  const { lot } = toggles;
  const otherLots = lot.on && lot.val !== 1 ? withOtherLots(SA, lot.val) : undefined;
  const after = replayStats(leftResults, deposit);
  // Whether the account would have been emptied is only known for the whole test, with nothing but other lots. Under
  // other toggles, the sum of the trades that are left tells neither their open losses nor how lots followed the balance.
  const isWholeTest = left.length === all.length && left.every(({ pnl, _adjPnl }) => _adjPnl === pnl * lot.val);
  const isSumTooLittle = otherLots?.isMuchDeeper || otherLots?.compounded !== undefined;
  const ofTheRest = otherLots?.emptied && isSumTooLittle ? 'perhaps' : undefined;
  const emptied = isWholeTest ? otherLots?.emptied : ofTheRest;
  if (emptied) Object.assign(after, { emptied, wiped: true, ...(emptied === 'surely' && { maxDD: 100 }) });
  Object.assign(SIM, { lastFiltered: left, originalStats: before, statsLeft: after });

  fill('sim-kpi-grid', kpis(before, after));
  fill('sim-summary-note', summaryNote(before, after));
  fill(
    'sim-active-count',
    html`${several(active.length, 'optimisation')} active  •  ${left.length} / ${all.length} trades included`,
  );
  byId('sim-btn-set-sel')!.classList.toggle('primary', active.length > 0);
  showEngineGate();
  showOutdated(toggles);
  drawNotes(toggles, otherLots, isWholeTest);

  const discounted = discounts(active, before, after);
  byId('sim-confidence-bands')!.hidden = !discounted;
  fill('sim-confidence-bands', discounted ?? html``);
  fill('sim-breakdown', breakdown(active));
  const hours = leftByHour(left);
  fill('sim-heatmap', heatmap(hours, toggles));
  fill('sim-sessions', sessions(hours));
  fill('sim-dow', weekdays(left, toggles));
  drawChart('sim-equity-chart', equityCurves(allResults, emptied ? undefined : leftResults, deposit));
  fill('sim-trade-count', html`${left.length} trades included  •  ${all.length - left.length} excluded by filters`);
  fill('sim-trade-summary', tradeSummary(after, all.length));
}

/** Starts from what the report proposes; the toggles stay as they are. */
export function simInit(): void {
  if (!showContent()) return;
  fillIn(testedReport(), isOfCustomBuild());
  drawReportNotes();
  simRecalc();
}

/** Switches on the toggles that leave out trades as traded: the hours of their field, and the days that lost. */
export function applyAsTraded(): void {
  for (const key of ['hours', 'dow', 'daily', 'consec'] as const) tickOf(key).checked = true;
  for (const day of losingDays(SA.trades)) dayTickOf(day).checked = true;
  simRecalc();
}
