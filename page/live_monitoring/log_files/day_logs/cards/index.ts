import { cardGrid } from '../../../../base/components';
import { type Html, html } from '../../../../base/html';
import { CATEGORIES } from '../categories';
import type { Tally } from '../tally';
import { hoursCard } from './hours';
import { kindCard } from './kinds';
import { type LineFilter, linesCard } from './lines';
import { loadedCard } from './loaded';
import { stretchesCard } from './stretches';

export interface View {
  /** Names of all loaded files. */
  files: readonly string[];
  filter: LineFilter;
  /** Rows of the lines' table. */
  limit: number;
  /** When the loaded report's trades were opened, if there is a report. */
  entries?: readonly number[];
}

const CLOSING =
  'Everything on this page is what the engine, or the terminal around it, printed. Gate totals are the engine’s own counters, written when it detaches or the test ends; a per-signal decision log (every signal and the gate that stopped it) appears here the moment the engine’s decision .csv is loaded.';

export const logCards = (tally: Tally, { files, filter, limit, entries }: View): Html =>
  html`${loadedCard(tally, files)}
    ${cardGrid(CATEGORIES.map(([category, title]) => kindCard(tally, category, title)))}
    ${hoursCard(tally)}${stretchesCard(tally, entries)}${linesCard(tally, filter, limit)}
    <p class="log-note">${CLOSING}</p>`;
