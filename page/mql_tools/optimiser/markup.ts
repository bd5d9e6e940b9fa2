import { type Html, html } from '../../base/html';
import { intakeCard } from '../holder/intake_card';
import { outputCard } from './output/card';

export const optimiserPage = (): Html => html`${intakeCard()}<div id="opt-plan" hidden></div>${outputCard()}`;
