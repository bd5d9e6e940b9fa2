import { type Html, html } from '../../../base/html';

/** What Generate wrote, and what it did to the source. */
export const outputCard = (): Html => html``;
