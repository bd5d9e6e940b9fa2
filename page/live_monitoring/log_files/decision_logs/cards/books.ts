import { barTrack } from '../../../../base/bars';
import { type Cell, card, figureCell, table } from '../../../../base/components';
import { type Html, html } from '../../../../base/html';
import { countText } from '../../texts';
import type { Decisions } from '../decisions';

const NOTE =
  'A book that never appears was disabled by input; a book evaluated thousands of times with few candidates is a book whose signal rarely forms, which is not the same as a gate blocking it.';

const FIGURES = ['Candidates', 'Opened', 'Vetoed', 'Braked', 'Slot full', 'Refused'];

export function booksCard({ books }: Decisions): Html {
  const most = Math.max(...[...books.values()].map(({ evals }) => evals));
  const rows = [...books]
    .sort(([a], [b]) => (a < b ? -1 : 1))
    .map(([name, { tf, evals, cand, OPENED, VETO, BRAKE, SLOT_FULL, ERROR }]): Cell[] => [
      name,
      tf,
      barTrack(Math.max(2, (100 * evals) / most), 'blue', countText(evals)),
      figureCell(countText(cand)),
      figureCell(countText(OPENED), OPENED ? 'green' : undefined),
      ...[VETO, BRAKE, SLOT_FULL].map((count) => figureCell(countText(count))),
      figureCell(countText(ERROR), ERROR ? 'red' : undefined),
    ]);
  return card({
    title: '📚 Decisions by book',
    body: html`${table({ head: ['Book', 'TF', 'Evaluated', ...FIGURES.map((name) => figureCell(name))], rows })}
      <p class="log-note">${NOTE}</p>`,
  });
}
