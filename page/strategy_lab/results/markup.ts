import { empty, section } from '../../base/components';
import { type Html, html } from '../../base/html';

/** Stands in the run bar. */
export const progressBlock = (): Html =>
  html`<div class="lab-progress" id="pyeProg" hidden><span id="pyeProgPhase">Working…</span> <b id="pyeProgPct">0%</b></div>`;

export const resultSection = (): Html =>
  section(
    'Result',
    html`<div class="lab-out" id="pyeOut" hidden>
      <div id="pyeSummary"></div>
      <div id="pyeCharts" hidden></div>
      <div id="pyeTable"></div>
      <details><summary>Raw JSON result</summary><pre id="pyeJson"></pre></details>
    </div>
    ${empty('Choose a price file, then run a backtest. Its figures, warnings and trades appear here.')}`,
  );

/** The card that follows the Lab's. */
export const tradeLens = (): Html => html``;
