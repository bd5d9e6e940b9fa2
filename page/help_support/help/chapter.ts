import { type Html, html } from '../../base/html';
import { askCallout } from '../ask/callout';

/** Chapters on troubles begin with the way to Zud Or. */
const isOnTroubles = (id: string): boolean => /-(faq|trouble)$|^help-sec-19$/.test(id);

export const printChapter = (id: string, number: string, title: Html, body: Html): Html =>
  html`<section class="help-section" id="${id}"><h2 class="help-h2"><span class="help-sec-num">${number}</span>${title}</h2>${
    isOnTroubles(id) && askCallout()
  }${body}</section>`;

export const divider: Html = html`<hr class="help-divider">`;
