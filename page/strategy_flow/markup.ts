import type { Markup } from '../app_shell/pages';
import { call } from '../base/call';
import { button, card } from '../base/components';
import { type Html, html } from '../base/html';

const page = (): Html =>
  card({
    title: 'Strategy Flow Diagram',
    note: 'Live view of your EA’s decision pipeline — click any node to configure',
    actions: html`${button('🔄 Refresh', { small: true, action: call('buildFlowchart') })}${button('↺ Reset All', { small: true, kind: 'danger', action: call('resetAllConfig') })}`,
    body: html`<div class="flow" id="flowPipeline"></div>
      <ul class="flow-legend">
        <li><i class="legend-active"></i>Active Node</li>
        <li><i class="legend-on"></i>Feature Enabled</li>
        <li><i class="legend-off"></i>Feature Disabled</li>
        <li><i class="legend-advanced"></i>Advanced Conditions</li>
        <li><s>Struck through:</s> not in the generated EA</li>
      </ul>`,
  });

export const strategyFlowMarkup: Markup = { pages: { 'page-flowchart': page } };
