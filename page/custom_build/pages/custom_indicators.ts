import { call } from '../../base/call';
import { button, card, dropZone, input, notice, pills, section, select } from '../../base/components';
import { type Html, html } from '../../base/html';
import { PARAMETER_TYPES, SLOTS, type Slot, type SlotField } from '../../strategy/slot_fields';
import { field, panel } from '../form';
import type { IndicatorParameter } from '../indicator_source';

/** One input of the indicator. Its captions show in the first row alone. */
export function parameterRow(
  { name, type, value }: Partial<IndicatorParameter> = {},
  caption = 'Parameter Name',
): Html {
  const labelled = (label: string, control: Html) => html`<label><span class="fl">${label}</span>${control}</label>`;
  return html`<li class="ci-param">
    ${labelled(caption, input({ class: 'ci-param-name', value: name, placeholder: 'e.g. Period' }))}
    ${labelled('Type', select({ class: 'ci-param-type', list: PARAMETER_TYPES, value: type }))}
    ${labelled('Default Value', input({ class: 'ci-param-value', value, placeholder: 'e.g. 14' }))}
    ${button('✕', { kind: 'quiet', class: 'icon', title: 'Remove parameter', 'aria-label': 'Remove parameter', action: call('ciRemoveParam') })}
  </li>`;
}

function slot(n: Slot): Html {
  const draw = (name: SlotField) => field(`ci-${n}-${name}`);
  const fields = (...names: SlotField[]) => html`<div class="fields">${names.map(draw)}</div>`;
  const signals = html`<div class="fields ci-signals">${(['buy-cond', 'buy-level', 'sell-cond', 'sell-level'] as const).map(draw)}</div>`;
  const full = html`
    ${fields('name', 'tf')}
    ${section(
      'Input Parameters (in order as defined in the indicator)',
      html`<ol class="ci-params" id="ci-0-params">${parameterRow({}, 'Parameter Name (label only)')}</ol>
        ${button('+ Add Parameter', { small: true, action: call('ciAddParam', 0) })}`,
    )}
    ${section('Buffers', fields('buf-idx', 'shift', 'total-bufs'))}
    ${section('Signal Conditions', html`${signals}${fields('buf2-idx')}`)}
    ${section('Use in the EA', fields('role', 'label'))}`;
  const reduced = html`
    <p class="hint">Configure Custom Indicator ${n + 1} — same structure as above.</p>
    ${fields('name', 'tf')}${fields('buf-idx', 'shift', 'total-bufs')}${signals}${fields('role', 'label')}`;
  return card({
    title: `Custom Indicator ${n + 1}`,
    actions: draw('enabled'),
    body: panel(`ci-${n}-body`, { by: `ci-${n}-enabled` }, n === 0 ? full : reduced),
  });
}

const parsed = () =>
  card({
    id: 'ci-parsed',
    hidden: true,
    title: 'Parsed Indicator Details',
    body: html`<div id="ci-parse-output"></div>
      <div class="ci-load">
        ${button('Load into Custom Indicator 1', { kind: 'outline', action: call('ciLoadParsedIntoSlot', 0) })}
        ${button('Load into Slot 2', { action: call('ciLoadParsedIntoSlot', 1) })}
        ${button('Load into Slot 3', { action: call('ciLoadParsedIntoSlot', 2) })}
      </div>`,
  });

const tab = (value: 'manual' | 'parse', label: string, on = false) => ({
  value,
  label,
  on,
  action: call('ciSwitchTab', value),
});

export const customIndicatorsPage = (): Html => html`
${card({
  title: 'Custom Indicator Import',
  note: 'Use any MT5 custom indicator (.mq5 or .ex5) as a source of entry signals. Supports up to 3 simultaneous custom indicators combined with AND logic.',
  body: html`<div class="ci-tabs">${pills('Way to set up an indicator', [tab('manual', '📝 Manual Config'), tab('parse', '📂 Parse .mq5 Source', true)])}</div>
    <p class="hint" data-ci-pane="manual" hidden>Enter the indicator's file name, its input parameters in order and the buffer index that carries the signal.</p>
    <div data-ci-pane="parse">
      <p class="hint">Reads the input parameters, buffer count and buffer labels of an indicator's .mq5 source and loads them into Manual Config for your review.</p>
      ${dropZone({ id: 'ci-drop', title: 'Drop .mq5 indicator file here', hint: 'or click to browse', accept: '.mq5,.mql5', inputId: 'ci-file-input' })}
    </div>`,
})}
<div data-ci-pane="parse">${parsed()}</div>
<div data-ci-pane="manual" hidden>${SLOTS.map(slot)}</div>
${notice(html`Custom indicators are called through MQL5's <code>iCustom()</code> function. The indicator file must be in the terminal's <code>MQL5/Indicators/</code> folder or a subfolder of it, with forward slashes in the name: <code>MyFolder/MyIndicator</code>. The generated EA uses the indicator's buffer values as signal conditions, combined with the other indicators by AND.`)}`;
