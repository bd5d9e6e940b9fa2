/** One advanced condition: how its row is built, filled and read. */
import type { Option } from '../base/components';
import { element } from '../base/dom';
import { html } from '../base/html';
import { CONNECTORS, groupedOptions } from '../strategy/condition_choices';
import { INDICATORS } from '../strategy/indicators';
import type { AdvancedRecord } from '../strategy/records';
import {
  advancedComponents,
  advRefreshSummary,
  advUpdateComponents,
  advUpdateType,
  find,
  ieOnReadChange,
} from './advanced_follow';
import {
  ADV_TYPE_LABEL,
  ADVANCED_PARAMETERS,
  type AdvancedParameter,
  advancedChoice,
  advancedTag,
  sideOf,
} from './advanced_panels';
import { rowField, rowHead, setControl, tickedTimeframes, tickTimeframes, timeframeBoxes } from './row_parts';

/** Other readers fill these fields; here they only make the record complete. */
const INERT = { operator: '>', compareType: 'value', compareValue: '0', compareComponent: '', compareTimeframe: '' };

const INDICATOR_OPTIONS = groupedOptions(
  INDICATORS.filter(({ value }) => value !== 'Donchian').map(({ value }) => [value, value]),
);

/** A new row with its start values, not yet in the page. */
export function buildAdvancedRow(list: string, n: number): HTMLElement {
  const own = { list, n, indicator: 'MACD', component: 'Histogram' };
  const id = `${list}Adv${n}-indicator`;
  const types: Option[] = Object.entries(ADV_TYPE_LABEL);
  const row = element(html`<div class="condition-row advanced-row" id="${list}AdvCond${n}">
    ${rowHead(`Advanced ${n}`, html`<span class="badge row-summary"></span>`)}
    <div class="row-fields">
      ${rowField('Indicator', id, html`<select class="in ${advancedTag(list, 'indicator')}" id="${id}">${INDICATOR_OPTIONS}</select>`)}
      ${advancedChoice(own, 'component', 'Component', advancedComponents('MACD'))}
      ${advancedChoice(own, 'advType', 'Function', types)}
      ${timeframeBoxes(advancedTag(list, 'timeframe-check'))}
    </div>
    <div class="row-parameters">
      <div class="row-panel"></div>
      ${advancedChoice(own, 'logic', 'Logic Connector', CONNECTORS)}
    </div>
  </div>`);
  advUpdateType(row, list, n);
  advRefreshSummary(row, list);
  row.addEventListener(
    'change',
    ({ target }) => {
      const indicator = target === find(row, list, 'indicator');
      if (indicator) advUpdateComponents(row, list);
      if (indicator || target === find(row, list, 'advType')) advUpdateType(row, list, n);
      else if (target === find(row, list, 'advIeRead')) ieOnReadChange(row, list);
      advRefreshSummary(row, list);
    },
    true,
  );
  return row;
}

/**
 * Writes saved values into a row. Indicator and function come before the parameters, and the read before X: each of
 * them sets anew what depends on it.
 */
export function fillAdvancedRow(row: Element, n: number, list: string, values: Record<string, unknown>): void {
  const write = (field: string) => setControl(find(row, list, field), values[field]);
  tickTimeframes(row, advancedTag(list, 'timeframe-check'), values.timeframes as unknown[]);
  write('indicator');
  advUpdateComponents(row, list);
  write('component');
  write('advType');
  advUpdateType(row, list, n);
  write('advIeRead');
  if (find(row, list, 'advIeRead')) ieOnReadChange(row, list);
  for (const field of [...Object.keys(ADVANCED_PARAMETERS), 'logic']) write(field);
  advRefreshSummary(row, list);
}

/** One record for each ticked timeframe. */
export function readAdvancedRow(row: Element, list: string): AdvancedRecord[] {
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
}
