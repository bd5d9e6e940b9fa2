import { type Html, html } from '../../base/html';

/** Stands in the Code Analyser's report. */
export const logicEditorCard = (): Html => html``;
