import { call } from '../../base/call';
import { button } from '../../base/components';
import { type Html, html } from '../../base/html';
import { firstStep, pageHead } from '../head';

const ABOUT =
  'Where the result came from: holding time · hours and sessions · weekdays · direction · size of wins and losses';

export const deepAnalysisPage = (): Html => html`
  ${pageHead('Deep Analysis', html`<p>${ABOUT}</p>`, button('🧬 Run Deep Analysis', { id: 'btn-run-deep', kind: 'outline', disabled: true, action: call('runDeepAnalysis') }))}
  ${firstStep('deep-no-data', 'Load a backtest report first.', 'Load Report', 'anl-page-upload')}
  <div id="deep-running" hidden></div>
  <div id="deep-results" hidden></div>`;
