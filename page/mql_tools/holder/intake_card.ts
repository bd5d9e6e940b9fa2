import { type Html, html } from '../../base/html';

/** On the optimiser's page, while it has no source. */
export const intakeCard = (): Html => html``;
