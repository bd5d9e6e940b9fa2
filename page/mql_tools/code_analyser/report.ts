import { badge, figure, tableRows } from '../../base/components';
import { fill } from '../../base/dom';
import { type Html, html } from '../../base/html';
import { unquoted } from '../source/changes/typed_value';
import { inputRemarks } from '../source/findings/input_remarks';
import type { SourceView } from '../source/reading/view';
import { type Section, type Status, sectionsOf } from './sections';
import { readSettings, type Settings, type Switch, stateOf } from './settings';
import { judge, type Verdict } from './verdict';

const MARKS: Record<Status, string> = { ok: '✓', warn: '⚠', off: '—' };

function tiles(s: Settings, source: SourceView): Html {
  const switched = (label: string, key: Switch) =>
    figure({
      label,
      value: { on: 'ON', off: 'OFF', unknown: '?' }[stateOf(s, source, key)],
      tone: s[key] ? 'green' : 'grey',
    });
  const protection = {
    on: { value: 'Active', tone: 'green' },
    off: { value: 'None', tone: 'red' },
    unknown: { value: '?', tone: 'grey' },
  } as const;
  return html`
    ${figure({ label: 'Symbol', value: s.symbol })}
    ${figure({ label: 'Lot Size', value: s.lot })}
    ${figure({ label: 'Direction', value: s.direction })}
    ${figure({ label: 'Indicators Active', value: s.indicators.length })}
    ${figure({ label: 'Timeframes Used', value: s.timeframes.length })}
    ${figure({ label: 'Entry Conditions', value: s.buyEntries + s.sellEntries })}
    ${switched('AI Engine', 'ai')}
    ${switched('Grid Trading', 'grid')}
    ${switched('Auto Hedging', 'hedging')}
    ${figure({ label: 'Risk Protection', ...protection[stateOf(s, source, s.dailyLoss ? 'dailyLoss' : 'drawdown')] })}`;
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
