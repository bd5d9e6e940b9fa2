/** Markup of the forms, written from the table of controls. */
import * as ui from '../base/components';
import { attributes, type Html, html, type Value } from '../base/html';
import { CONTROLS, type Control, type ControlId } from '../strategy/controls';
import { INDICATORS } from '../strategy/indicators';
import { remarkOf } from '../strategy/not_in_ea';
import { capitalised, unitClass } from '../strategy/units';

const controls: Record<string, Control> = CONTROLS;

/** The bare input, list or tick box, with its id, start value and limits. */
export const control = (id: ControlId, extra?: Omit<ui.Attributes, 'value' | 'list'>): Html =>
  printControl(id, controls[id]!, extra);

function printControl(id: string, row: Control, extra: Omit<ui.Attributes, 'value' | 'list'> = {}): Html {
  if (row.kind === 'select') return ui.select({ id, value: row.value, list: row.list, ...extra });
  if (row.kind !== 'input') return html`<input type="checkbox"${attributes({ id, checked: row.on, ...extra })}>`;
  const { kind, label, unit, hint, ...own } = row;
  return ui.input({ id, ...own, ...extra });
}

/** A control with label, unit, hint and remark, as its kind wants them. */
export const field = (id: ControlId, more?: { label?: Value; unit?: Value }): Html =>
  printField(id, controls[id]!, more);

/** The same for a control that stands in a table of its own. */
export function printField(id: string, row: Control, { label, unit }: { label?: Value; unit?: Value } = {}): Html {
  const remark = remarkOf(id);
  if (row.kind === 'tick') return ui.tick(label ?? row.label, { id, checked: row.on, remark });
  if (row.kind === 'row')
    return ui.checkRow({ id, title: label ?? row.label, hint: row.hint, checked: row.on, remark });
  return ui.field({
    for: id,
    label: label ?? row.label,
    control: printControl(id, row),
    unit: unit ?? (row.kind === 'input' && row.unit),
    hint: row.hint,
    remark,
  });
}

/** Fields side by side, as many in a row as fit. */
export const fieldGrid = (...ids: ControlId[]): Html => ui.fields(ids.map((id) => field(id)));

/** Small tick boxes in a row. */
export const ticks = (...ids: ControlId[]): Html => html`<div class="ticks">${ids.map((id) => field(id))}</div>`;

/** A box that a switch or a row of choices stands for. */
export const hiddenTick = (id: string, checked = false): Html =>
  html`<input type="checkbox" hidden${attributes({ id, checked })}>`;

const startsOn = (id: string): boolean => {
  const row = controls[id];
  return row && 'on' in row ? row.on : INDICATORS.some(({ tick, on }) => tick === id && on);
};

/**
 * A block that the page shows exactly while its tick is on, or while its list stands on one of `values`.
 * It opens as the start values say; `follow` keeps it in line from then on.
 */
export function panel(id: string, { by, values }: { by: string; values?: readonly string[] }, body: Value): Html {
  const row = controls[by];
  const shown = values ? row?.kind === 'select' && values.includes(row.value) : startsOn(by);
  return html`<div class="panel"${attributes({ id, 'data-by': by, 'data-values': values?.join(' '), hidden: !shown })}>${body}</div>`;
}

/** A tick box with the settings that it opens. */
export const featureWithPanel = (id: ControlId, panelId: string, body: Value): Html =>
  html`${field(id)}${panel(panelId, { by: id }, body)}`;

/** Two kinds of points stand on these pages. Whoever takes one for the other sets a stop many times too close. */
export const brokerPoints =
  'Points here are the smallest price steps of the symbol and can differ from the unit of your take profit and stop loss.';

const start = unitClass(CONTROLS.symbol.kind === 'input' ? CONTROLS.symbol.value : '');
/** The unit of the traded symbol's distances; it follows the symbol. */
export const unitWord = html`<span class="qv-unitlbl">${start.unit}</span>`;
export const UnitWord = html`<span class="qv-unitlbl-cap">${capitalised(start.unit)}</span>`;
export const unitNote = html`<span class="qv-unit-note">${start.note}</span>`;
