import { type Html, html } from '../../base/html';
import { intakeCard } from '../holder/intake_card';
import { outputCard } from './output/card';
import { planScreen } from './plan_screen/card';

export const optimiserPage = (): Html => html`
  <header class="page-head"><h1 class="page-title">MQL5 Strategy Optimiser</h1><p>Upload your .mq5 file → review each optimisation → generate the patched file</p></header>
  ${intakeCard()}${planScreen()}${outputCard()}`;
