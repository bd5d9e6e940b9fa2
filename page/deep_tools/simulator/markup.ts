import { type Html, html } from '../../base/html';
import { firstStep, pageHead } from '../head';

const ABOUT =
  'Take trades out of the loaded trade list, or cap them, and see what the money adds up to — a what-if view, not a re-run of the strategy';

export const simulatorPage = (): Html => html`
  ${pageHead('Optimisation Impact Simulator', html`<p>${ABOUT}</p>`)}
  ${firstStep('sim-no-data', 'Run Deep Analysis first to enable the Optimisation Impact Simulator.', 'Deep Analysis', 'anl-page-deep')}
  <div id="sim-content" hidden></div>`;
