/** Conditions that look at several bars or at the engine's market view, in a panel below each list. */
import { call } from '../app_shell/call';
import { button, type Option, options } from '../app_shell/components';
import { all, byId, element, setMarkup } from '../app_shell/dom';
import { type Html, html } from '../app_shell/html';
import {
  ADV_TYPE_LABEL,
  ADVANCED_PARAMETERS,
  type AdvancedParameter,
  advancedChoice,
  advancedPanel,
  advancedTag,
  sideOf,
} from './advanced_panels';
import { compartmentRead, IE_HELP, IE_TF_OK, type ReadControl } from './compartment_reads';
import { COMPONENTS, CONNECTORS, type ConditionRecord, groupedOptions } from './condition_choices';
import { INDICATORS } from './indicators';
import {
  type Chooser,
  rowField,
  rowHead,
  setControl,
  tickedTimeframes,
  tickTimeframes,
  timeframeBoxes,
} from './row_parts';

export type AdvancedRecord = ConditionRecord & { advType: string } & Record<AdvancedParameter, string>;

/** The lists with an advanced panel. */
const LABELS = { buyEntry: 'BUY Entry', sellEntry: 'SELL Entry', buyExit: 'BUY Exit', sellExit: 'SELL Exit' };
type PanelList = keyof typeof LABELS;

declare global {
  /** The last number given to an advanced row of each list. */
  var advCounts: Record<PanelList, number>;
  var advInstallSections: () => void;
  var addAdvCondition: (type: PanelList) => void;
  var readAdvConditions: (type: string) => AdvancedRecord[];
}

/** Other readers fill these fields; here they only make the record complete. */
const INERT = { operator: '>', compareType: 'value', compareValue: '0', compareComponent: '', compareTimeframe: '' };

const INDICATOR_OPTIONS = groupedOptions(
  INDICATORS.filter(({ value }) => value !== 'Donchian').map(({ value }) => [value, value]),
);
const components = (indicator: string): readonly string[] =>
  indicator === 'Bollinger' ? ['Middle', 'Upper', 'Lower'] : (COMPONENTS[indicator] ?? []);

const find = <T extends Chooser>(row: Element, list: string, field: string): T | null =>
  row.querySelector<T>(`.${advancedTag(list, field)}`);
const textOf = (row: Element, list: string, field: string): string => find(row, list, field)?.value ?? '';

/** The controls of a compartment row that only some reads need, in the order in which the summary names them. */
const READ_CONTROLS: Record<ReadControl, AdvancedParameter> = {
  slot: 'advIeSlot',
  dir: 'advIeDir',
  family: 'advIeFamily',
  field: 'advIeField',
  bit: 'advIeBit',
};

/** Says in one line what the row does, and warns when it cannot. */
function refreshSummary(row: Element, list: string): void {
  const timeframes = tickedTimeframes(row, advancedTag(list, 'timeframe-check'));
  const read = (field: string) => textOf(row, list, field);
  const when = timeframes.join('/') || 'no TF';
  const type = read('advType');
  let text = `${read('indicator')} · ${read('component')} · ${when} — ${ADV_TYPE_LABEL[type as keyof typeof ADV_TYPE_LABEL] ?? type}`;
  let unserved: string[] = [];
  if (type === 'compartment') {
    const uses = compartmentRead(read('advIeRead'))?.uses ?? [];
    const slot = Number(read('advIeSlot'));
    const words: Partial<Record<ReadControl, string>> = {
      slot: `slot ${slot > 0 ? '+' : ''}${slot}`,
      dir: read('advIeDir') || 'inherit',
    };
    const needed = Object.entries(READ_CONTROLS).filter(([control]) => uses.includes(control as ReadControl));
    const details = needed.map(([control, field]) => words[control as ReadControl] ?? read(field));
    unserved = timeframes.filter((timeframe) => !IE_TF_OK.includes(timeframe));
    text = [`IE ${read('advIeRead')}`, ...details, when].join(' · ');
    if (unserved.length) text += `  ⚠ ${unserved.join('/')} not served`;
  }
  const summary = row.querySelector('.row-summary')!;
  summary.textContent = text;
  summary.classList.toggle('tone-amber', !timeframes.length || unserved.length > 0);
}

/** Shows what the chosen read needs and says what it returns. X keeps its value. */
function followRead(row: Element, list: string): void {
  const read = compartmentRead(textOf(row, list, 'advIeRead'));
  for (const [control, field] of Object.entries(READ_CONTROLS))
    find(row, list, field)!.closest<HTMLElement>('.row-field')!.hidden = !read?.uses.includes(control as ReadControl);
  const caption = (field: string) => find(row, list, field)!.closest('.row-field')!.querySelector('.form-label')!;
  caption('advX').firstElementChild!.textContent = read ? `X  (${read.range})` : 'X';
  caption('advIeRead').querySelector<HTMLElement>('.it-info')!.dataset.tip =
    `${IE_HELP.read}  Selected - ${read?.help ?? ''}`;
}

/** A new read puts its own start value into X, unless the trader typed one. */
function changeRead(row: Element, list: string): void {
  const x = find(row, list, 'advX')!;
  const seed = String(compartmentRead(textOf(row, list, 'advIeRead'))?.seed ?? 0);
  if (x.value === x.dataset.seed) x.value = seed;
  x.dataset.seed = seed;
  followRead(row, list);
}

function changeType(row: Element, list: string, n: number): void {
  const [indicator, component, type] = ['indicator', 'component', 'advType'].map((field) => textOf(row, list, field));
  const place = row.querySelector('.row-panel')!;
  setMarkup(place, advancedPanel(type!, { list, n, indicator: indicator!, component: component! }));
  if (type === 'compartment') followRead(row, list);
}

const offerComponents = (row: Element, list: string): void =>
  setMarkup(find(row, list, 'component')!, options(components(textOf(row, list, 'indicator'))));

function buildRow(list: PanelList, n: number): HTMLElement {
  const own = { list, n, indicator: 'MACD', component: 'Histogram' };
  const id = `${list}Adv${n}-indicator`;
  const types: Option[] = Object.entries(ADV_TYPE_LABEL);
  const row = element(html`<div class="condition-row advanced-row" id="${list}AdvCond${n}">
    ${rowHead(`Advanced ${n}`, html`<span class="badge row-summary"></span>`)}
    <div class="row-fields">
      ${rowField('Indicator', id, html`<select class="in ${advancedTag(list, 'indicator')}" id="${id}">${INDICATOR_OPTIONS}</select>`)}
      ${advancedChoice(own, 'component', 'Component', components('MACD'))}
      ${advancedChoice(own, 'advType', 'Function', types)}
      ${timeframeBoxes(advancedTag(list, 'timeframe-check'))}
    </div>
    <div class="row-parameters">
      <div class="row-panel"></div>
      ${advancedChoice(own, 'logic', 'Logic Connector', CONNECTORS)}
    </div>
  </div>`);
  changeType(row, list, n);
  refreshSummary(row, list);
  row.addEventListener(
    'change',
    ({ target }) => {
      const indicator = target === find(row, list, 'indicator');
      if (indicator) offerComponents(row, list);
      if (indicator || target === find(row, list, 'advType')) changeType(row, list, n);
      else if (target === find(row, list, 'advIeRead')) changeRead(row, list);
      refreshSummary(row, list);
    },
    true,
  );
  return row;
}

/**
 * Adds a row and writes saved values into it, if there are any. Indicator and function come before the parameters,
 * and the read before X: each of them sets anew what depends on it.
 */
export function addAdvancedRow(list: PanelList, values?: Record<string, unknown>): void {
  const n = ++window.advCounts[list];
  const row = buildRow(list, n);
  byId(`${list}AdvConditions`)?.append(row);
  if (!values) return;
  const write = (field: string) => setControl(find(row, list, field), values[field]);
  tickTimeframes(row, advancedTag(list, 'timeframe-check'), values.timeframes as unknown[]);
  write('indicator');
  offerComponents(row, list);
  write('component');
  write('advType');
  changeType(row, list, n);
  write('advIeRead');
  if (find(row, list, 'advIeRead')) changeRead(row, list);
  for (const field of [...Object.keys(ADVANCED_PARAMETERS), 'logic']) write(field);
  refreshSummary(row, list);
}

export const advancedRows = (list: string): HTMLElement[] => all(`#${list}AdvConditions > .condition-row`);

/** One record for each ticked timeframe of each row. Lists without a panel have none. */
export function readAdvConditions(list: string): AdvancedRecord[] {
  return advancedRows(list).flatMap((row) => {
    const read = (field: string, missing: string) => find(row, list, field)?.value ?? missing;
    const parameters = Object.fromEntries(
      Object.entries(ADVANCED_PARAMETERS).map(([field, missing]) => [field, read(field, missing)]),
    ) as Record<AdvancedParameter, string>;
    const side = parameters.advIeDir;
    return tickedTimeframes(row, advancedTag(list, 'timeframe-check')).map((timeframe) => ({
      timeframe,
      indicator: read('indicator', 'MACD'),
      component: read('component', 'Histogram'),
      logic: read('logic', 'NONE'),
      ...INERT,
      advType: read('advType', 'extreme'),
      ...parameters,
      // Readers of the record no longer know its list, so it always says the side.
      advIeDir: side === 'buy' || side === 'sell' ? side : sideOf(list),
    }));
  });
}

const panel = (
  list: PanelList,
  label: string,
): Html => html`<div class="section advanced-section" id="${list}AdvSection">
  <h3 class="section-title">Advanced ${label} Conditions</h3>
  <p class="hint">Multi-bar functions the standard rows cannot express — N-bar extreme departure, value change over a span, and price travel measured across an indicator transition. <strong>Each row names its own indicator and component</strong> and joins the standard chain through its own AND/OR connector.</p>
  <div class="row-list" id="${list}AdvConditions"></div>
  ${button(`+ Add Advanced ${label} Condition`, { action: call('addAdvCondition', list) })}
</div>`;

/** Puts a panel below the add button of each list that has none yet. */
function advInstallSections(): void {
  for (const [list, label] of Object.entries(LABELS) as [PanelList, string][]) {
    const rows = byId(`${list}Conditions`);
    if (!rows || byId(`${list}AdvConditions`)) continue;
    const next = rows.nextElementSibling;
    (next?.matches('button') ? next : rows).after(element(panel(list, label)));
  }
}

export function loadAdvancedRows(): void {
  Object.assign(window, {
    advCounts: { buyEntry: 0, sellEntry: 0, buyExit: 0, sellExit: 0 },
    advInstallSections,
    addAdvCondition: (type: PanelList) => addAdvancedRow(type),
    readAdvConditions,
  });
}
