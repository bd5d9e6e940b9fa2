import { type Html, html } from '../../base/html';

export const helpLayer = (): Html =>
  html`<div class="cover manual" id="page-help" role="region" aria-label="Manual" style="display:none" hidden></div>`;
