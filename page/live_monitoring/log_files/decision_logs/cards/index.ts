import { type Html, html } from '../../../../base/html';
import type { Decisions } from '../decisions';
import { booksCard } from './books';
import { candidatesCard } from './candidates';
import { gatesCard } from './gates';
import { hoursCard } from './hours';
import { summaryCard } from './summary';

export const decisionCards = (log: Decisions): Html =>
  html`${summaryCard(log)}<div class="log-blocks">${booksCard(log)}${gatesCard(log)}</div>${hoursCard(log)}${candidatesCard(log)}`;
