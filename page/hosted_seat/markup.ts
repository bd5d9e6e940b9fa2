import { PRODUCT } from '../../bridge/product';
import { sectionButtons } from '../app_shell/crumbs';
import type { Markup } from '../app_shell/pages';
import { call } from '../base/call';
import { button, card } from '../base/components';
import { html } from '../base/html';

const guide = () =>
  card({
    class: 'seat-guide',
    title: 'New to Run 24/7? Read the Run 24/7 Guide',
    body: html`<p class="hint">How to get your seat, sign it in to your broker, attach your engines, and what to do when something does not look right. A few minutes, with pictures.</p>
      <div class="seat-buttons">
        ${button('Read it in the App', { small: true, action: call('qvOpenGuides', 'gseat') })}
        ${button('⬇ Download the guide (PDF)', { kind: 'quiet', small: true, action: call('qvDownloadManual', 'gseat') })}
      </div>`,
  });

/** The panel of Run 24/7. It covers the pages, but not the top bar. */
export const hostedSeatMarkup: Markup = {
  layers: () => html`<div class="cover seat" id="seat" role="region" aria-labelledby="seatTitle" hidden>
  <div class="seat-frame">
    <div class="crumb-row">
      <div class="crumb">${sectionButtons(({ target, ws }) => call('seatGo', target, ws))}</div>
      ${button('Close', { action: call('seatClose') })}
    </div>
    <header class="seat-head">
      <h1 class="page-title" id="seatTitle">Run 24/7</h1><span id="seatPill"></span>
      <p>Your engines keep trading around the clock on ${PRODUCT.name}'s own trading server, with your own broker account. Your computer can be switched off. You attach the engines from here, exactly as on your own MetaTrader 5.</p>
    </header>
    <div id="seatBody"></div>
    ${guide()}
  </div>
</div>`,
};
