import { call } from '../../base/call';
import { badge, card, helpIf, switchButton } from '../../base/components';
import { type Html, html } from '../../base/html';
import { INDICATOR_GROUPS, INDICATORS_ON_PAGE, type Indicator } from '../../strategy/indicators';
import { tipOf } from '../../tips';
import { fieldGrid, hiddenTick, panel } from '../form';

function row({ name, tick, switchId, panel: panelId, fields, on }: Indicator): Html {
  const ids = fields.flatMap(({ id }) => id ?? []);
  return html`<div class="ind-row">${switchButton({ id: switchId, on, label: name, action: call('toggleInd', switchId, tick) })}<label for="${tick}">${name}${helpIf(tipOf(switchId))}</label>${hiddenTick(tick)}</div>
    ${panel(panelId, { by: tick }, ids.length ? fieldGrid(...ids) : html`<p class="hint">No parameters</p>`)}`;
}

export const indicatorsPage = (): Html =>
  card({
    title: 'Select Indicators',
    actions: badge(`${INDICATORS_ON_PAGE.length} Available`),
    note: html`Select indicators to activate. Parameter settings appear below each indicator when enabled.<br>
      The generated EA takes timeframes and levels from your conditions, not from here.`,
    body: html`<div class="ind-columns">${Object.entries(INDICATOR_GROUPS).map(
      ([group, title]) =>
        html`<div><h3 class="ind-cat">${title}</h3>${INDICATORS_ON_PAGE.filter((one) => one.group === group).map(row)}</div>`,
    )}</div>`,
  });
