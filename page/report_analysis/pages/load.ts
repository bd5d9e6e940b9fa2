import { call } from '../../base/call';
import { button, card, dropZone, progress } from '../../base/components';
import { html } from '../../base/html';
import { tipOf } from '../../tips';

export const REPORT_FILES = '.xlsx,.xls,.html,.htm,.csv';

const EXPORTS = [
  ['XLSX (Best)', 'MT5 → Strategy Tester → Run backtest → Right-click report → Save as Excel'],
  ['HTML', 'MT5 → Strategy Tester → Run backtest → Right-click report → Save as HTML'],
  ['CSV', 'MT5 → Navigator → EA → Run → Journal → Right-click → Export as CSV'],
];

export const loadPage = () => html`
  ${dropZone({
    id: 'drop-zone',
    inputId: 'file-input',
    accept: REPORT_FILES,
    tip: tipOf('file-input'),
    title: html`<span class="drop-icon" aria-hidden="true">📊</span> Upload MT5 Backtest Report`,
    hint: html`Drag & drop your MT5 report here, or click to browse<br><strong>XLSX (recommended)</strong> • HTML • CSV — exported from MT5 Strategy Tester`,
    choose: '📁 Choose Report File',
  })}
  <div id="load-progress" class="load-progress" hidden><p id="load-progress-label">Parsing...</p>${progress({ id: 'load-progress-bar', label: 'Loading the report', value: 0 })}</div>
  <div id="load-status" class="load-status" role="status"></div>
  <div class="page-actions end">${button('↺ Reset Analyser', { kind: 'danger', action: call('resetAnalyser') })}</div>
  <div id="source-card-place"></div>
  ${card({
    title: '📖 How to Export from MT5',
    body: html`<dl class="export-ways">${EXPORTS.map(([kind, way]) => html`<div><dt>${kind}</dt><dd>${way}</dd></div>`)}</dl>`,
  })}`;
