import { type Html, html } from '../../base/html';

export const askLayer = (): Html =>
  html`<div class="cover ask" id="askme" role="region" aria-label="Zud Or" hidden></div>`;
