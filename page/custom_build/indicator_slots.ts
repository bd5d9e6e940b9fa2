/** The three custom indicators: reading their slots, and loading a parsed source into one of them. */

import { all, byId, element, setMarkup } from '../base/dom';
import { wireDropZone } from '../base/drop_zone';
import { html } from '../base/html';
import { publish } from '../base/publish';
import { readTextFile } from '../base/text_file';
import { on, text } from '../strategy/readings';
import type { CustomIndicatorSlot } from '../strategy/records';
import { SLOTS, usesLevel } from '../strategy/slot_fields';
import { follow } from './follow';
import { ciParseMQL5Source, type ParsedIndicator } from './indicator_source';
import { parameterRow } from './pages/custom_indicators';

declare global {
  interface PageNames {
    /** The slots that are enabled and name a file. */
    ciGetConfig: () => CustomIndicatorSlot[];
    ciSwitchTab: (tab: 'manual' | 'parse') => void;
    ciAddParam: (slot: number) => void;
    ciRemoveParam: (this: Element, button?: Element) => void;
    ciLoadParsedIntoSlot: (slot: number) => void;
  }
}

const fieldOf = (row: Element, name: string) => row.querySelector<HTMLInputElement>(`.ci-param-${name}`)!.value.trim();

/** The inputs of a slot as they stand on the page, those without a value included. */
export const slotParameters = (slot: number): CustomIndicatorSlot['params'] =>
  all(`#ci-${slot}-params > .ci-param`).map((row) => ({
    name: fieldOf(row, 'name') || 'param',
    type: fieldOf(row, 'type') || 'int',
    value: fieldOf(row, 'value'),
  }));

export const slotInUse = (slot: number): boolean => on(`ci-${slot}-enabled`) && text(`ci-${slot}-name`).trim() !== '';

function readSlot(slot: number): CustomIndicatorSlot {
  const read = (name: string) => text(`ci-${slot}-${name}`).trim();
  const number = (name: string, missing: number) => (read(name) === '' ? missing : Number.parseFloat(read(name)) || 0);
  return {
    name: read('name'),
    label: read('label') || read('name'),
    tf: read('tf') || 'PERIOD_H1',
    bufIdx: Math.trunc(number('buf-idx', 0)),
    buf2Idx: Math.trunc(number('buf2-idx', 1)),
    shift: Math.trunc(number('shift', 0)),
    totalBufs: Math.trunc(number('total-bufs', 1)),
    buyCond: read('buy-cond') || 'above_zero',
    buyLevel: number('buy-level', 0),
    sellCond: read('sell-cond') || 'below_zero',
    sellLevel: number('sell-level', 0),
    role: read('role') || 'entry_and_exit',
    params: slotParameters(slot).filter(({ value }) => value !== ''),
  };
}

function ciSwitchTab(tab: string): void {
  for (const pane of all('[data-ci-pane]')) pane.hidden = pane.dataset.ciPane !== tab;
  for (const pill of all('.ci-tabs .pill')) {
    pill.classList.toggle('on', pill.dataset.value === tab);
    pill.setAttribute('aria-pressed', String(pill.dataset.value === tab));
  }
}

let ciParsedData: ParsedIndicator | undefined;

function ciDisplayParsed({ name, bufCount, bufLabels, params }: ParsedIndicator): void {
  const labels = Array.from(bufLabels, (label, n) => `Buffer[${n}]: ${label ?? 'unnamed'}`).join(', ');
  const lines = params.map((param) => `${param.type} ${param.name} = ${param.value}`).join('\n');
  setMarkup(
    byId('ci-parse-output')!,
    html`<dl class="guide">
      <dt>File:</dt><dd>${name}</dd>
      <dt>Indicator Buffers:</dt><dd>${bufCount}</dd>
      ${labels && html`<dt>Buffer Labels:</dt><dd>${labels}</dd>`}
      <dt>Input Parameters (${params.length}):</dt><dd>${lines ? html`<pre>${lines}</pre>` : 'No input parameters detected.'}</dd>
    </dl>`,
  );
  byId('ci-parsed')!.hidden = false;
}

async function ciParseFile(file: File): Promise<void> {
  const source = await readTextFile(file).catch(() => undefined);
  if (source === undefined) return;
  ciParsedData = ciParseMQL5Source(source, file.name);
  ciDisplayParsed(ciParsedData);
}

function ciLoadParsedIntoSlot(slot: number): void {
  if (!ciParsedData) return;
  const { name, bufCount, params, members } = ciParsedData;
  const control = (field: string) => byId<HTMLInputElement>(`ci-${slot}-${field}`)!;
  control('enabled').checked = true;
  control('name').value = name;
  control('label').value = name;
  control('total-bufs').value = String(bufCount);
  const types = ['int', 'double', 'bool', 'string'];
  const rows = params.map((param) =>
    parameterRow({
      ...param,
      type: types.includes(param.type) ? param.type : 'int',
      value: String(members.get(param.value.replace(/^\w+::/, '')) ?? param.value),
    }),
  );
  const list = byId(`ci-${slot}-params`);
  if (list) setMarkup(list, html`${rows}`);
  follow();
  ciSwitchTab('manual');
  window.showToast(`✅ ${name} loaded into Slot ${slot + 1} — review and set signal conditions`, 'gr');
}

/** A level that the chosen condition does not look at steps back. */
function ciToggleLevelInput(prefix: string): void {
  byId(`${prefix}-level`)!.style.opacity = usesLevel(text(`${prefix}-cond`)) ? '' : '0.4';
}

export function loadIndicatorSlots(): void {
  publish({
    ciGetConfig: () => SLOTS.filter(slotInUse).map(readSlot),
    ciSwitchTab,
    ciAddParam: (slot: number) => byId(`ci-${slot}-params`)?.append(element(parameterRow())),
    ciRemoveParam(this: Element, button: Element = this) {
      button.closest('.ci-param')?.remove();
    },
    ciLoadParsedIntoSlot,
  });
  for (const prefix of ['ci-0-buy', 'ci-0-sell'])
    byId(`${prefix}-cond`)!.addEventListener('change', () => ciToggleLevelInput(prefix));
  wireDropZone(byId('ci-drop')!, ([file]) => ciParseFile(file!));
}
