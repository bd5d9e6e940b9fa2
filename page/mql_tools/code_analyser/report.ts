import { badge, figure, tableRows } from '../../base/components';
import { fill } from '../../base/dom';
import { type Html, html } from '../../base/html';
import { unquoted } from '../source/changes/typed_value';
import { inputRemarks } from '../source/findings/input_remarks';
import type { SourceView } from '../source/reading/view';
import { type Section, type Status, sectionsOf } from './sections';
import { isOff, readSettings, type Settings } from './settings';
import { judge, type Verdict } from './verdict';

const MARKS: Record<Status, string> = { ok: '✓', warn: '⚠', off: '—' };

function tiles(s: Settings, source: SourceView): Html {
  const switched = (label: string, isOn: boolean, input: string) =>
    figure({ label, value: isOn ? 'ON' : isOff(source, input) ? 'OFF' : '?', tone: isOn ? 'green' : 'grey' });
  const isProtected = s.drawdown || s.dailyLoss;
  const isUnprotected = !isProtected && isOff(source, 'MaxDrawdownPercent');
  return html`
    ${figure({ label: 'Symbol', value: s.symbol })}
    ${figure({ label: 'Lot Size', value: s.lot })}
    ${figure({ label: 'Direction', value: s.direction })}
    ${figure({ label: 'Indicators Active', value: s.indicators.length })}
    ${figure({ label: 'Timeframes Used', value: s.timeframes.length })}
    ${figure({ label: 'Entry Conditions', value: s.buyEntries + s.sellEntries })}
    ${switched('AI Engine', s.ai, 'EnableAIEngine')}
    ${switched('Grid Trading', s.grid, 'EnableGridTrading')}
    ${switched('Auto Hedging', s.hedging, 'EnableHedging')}
    ${figure({ label: 'Risk Protection', value: isProtected ? 'Active' : isUnprotected ? 'None' : '?', tone: isProtected ? 'green' : isUnprotected ? 'red' : 'grey' })}`;
}

function verdictLines({ warnings, errors }: Verdict): Html {
  const lines = [...warnings.map((text) => `⚠️ ${text}`), ...errors.map((text) => `❌ ${text}`)];
  if (!lines.length) lines.push('✅ No configuration issues detected. All settings look correct.');
  return html`${lines.map((line) => html`<li>${line}</li>`)}`;
}

const printSection = ({ title, rows }: Section): Html => html`<section class="finding">
  <h3>${title}</h3>
  <dl>${rows.map(
    ({ name, value, status, remark }) =>
      html`<div class="${status}"><dt><span class="finding-mark">${MARKS[status]}</span>${name}</dt><dd>${value}</dd>${remark && html`<dd class="finding-remark">${remark}</dd>`}</div>`,
  )}</dl>
</section>`;

function inputRows(source: SourceView, remarks: ReadonlyMap<string, string>): Html {
  return tableRows(source.inputs.map(({ type, name, value }) => [type, name, unquoted(value), remarks.get(name)]));
}

export function drawReport(source: SourceView): void {
  const settings = readSettings(source);
  const remarks = inputRemarks(source);
  const verdict = judge(settings, source);
  fill('anlScore', badge(verdict.label, verdict.tone));
  fill('anlTiles', tiles(settings, source));
  fill('anlRemarks', verdictLines(verdict));
  fill('anlFindings', html`${sectionsOf(settings, source, remarks).map(printSection)}`);
  fill('anlInputs', inputRows(source, remarks));
}
