import { type Html, html } from '../../base/html';
import { firstStep, pageHead } from '../head';

const ABOUT = "Suggested changes to a Custom Build EA's settings — each one a step to test, not a tested result";

export const blueprintPage = (): Html => html`
  ${pageHead('Strategy Blueprint', html`<p id="bp-subtitle">${ABOUT}</p>`)}
  ${firstStep('bp-no-data', 'Run the Deep Analysis first — click 🧬 Deep Analysis in the sidebar.', 'Deep Analysis', 'anl-page-deep')}`;
