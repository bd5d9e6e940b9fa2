import { call } from '../../base/call';
import { badge, card, helpIf, switchButton } from '../../base/components';
import { type Html, html } from '../../base/html';
import { type IndicatorName, indicator } from '../../strategy/indicators';
import { tipOf } from '../../tips';
import { fieldGrid, hiddenTick, panel } from '../form';

const COLUMNS: [title: string, names: IndicatorName[]][] = [
  [
    'Trend',
    [
      'SMA',
      'EMA',
      'WMA',
      'DEMA',
      'TEMA',
      'KAMA',
      'ADX',
      'Ichimoku',
      'ParabolicSAR',
      'Alligator',
      'Envelopes',
      'Donchian',
    ],
  ],
  ['Momentum', ['MACD', 'Stochastic', 'RSI', 'CCI', 'WilliamsR', 'AwesomeOsc', 'Momentum', 'Aroon', 'RVI', 'DeMarker']],
  ['Volatility & Volume', ['Bollinger', 'ATR', 'OBV']],
];

function row(value: IndicatorName): Html {
  const { name, tick, switchId, panel: panelId, params, on } = indicator(value)!;
  return html`<div class="ind-row">${switchButton({ id: switchId, on, label: name, action: call('toggleInd', switchId, tick) })}<label for="${tick}">${name}${helpIf(tipOf(switchId))}</label>${hiddenTick(tick)}</div>
    ${panel(panelId, { by: tick }, params.length ? fieldGrid(...params) : html`<p class="hint">No parameters</p>`)}`;
}

export const indicatorsPage = (): Html =>
  card({
    title: 'Select Indicators',
    actions: badge('25 Available'),
    note: html`Select indicators to activate. Parameter settings appear below each indicator when enabled.<br>
      The generated EA takes timeframes and levels from your conditions, not from here.`,
    body: html`<div class="ind-columns">${COLUMNS.map(
      ([title, names]) => html`<div><h3 class="ind-cat">${title}</h3>${names.map(row)}</div>`,
    )}</div>`,
  });
