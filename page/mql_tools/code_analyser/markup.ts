import { type Html, html } from '../../base/html';
import { logicEditorCard } from '../logic_editor/markup';

export const codeAnalyserPage = (): Html => html`<div id="anlReport" hidden>${logicEditorCard()}</div>`;
