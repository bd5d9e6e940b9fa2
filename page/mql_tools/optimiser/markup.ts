import { type Html, html } from '../../base/html';
import { reportHead } from '../../report_analysis/pages/report_head';
import { intakeCard } from '../intake/optimiser_card';
import { outputCard } from './output/card';
import { planScreen } from './plan_screen/card';

export const optimiserPage = (): Html => html`
  ${reportHead()}
  <header class="page-head"><h2 class="page-title">MQL5 Strategy Optimiser</h2><p>Upload your .mq5 file → review each optimisation → generate the patched file</p></header>
  ${intakeCard()}${planScreen()}${outputCard()}`;
