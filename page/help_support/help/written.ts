/** What the manuals say, as records like those of the search index. */
import { all, byId } from '../../base/dom';
import { once } from '../../base/once';
import { generator } from '../manuals/generator';
import { SETS } from '../manuals/sets';
import type { SearchRecord } from './tables';

/** Reads markup. A blank behind each block keeps their words apart. */
function readMarkup(markup: string): HTMLElement {
  const spaced = markup.replace(/<\/(?:p|li|div|h3|pre)>/g, '$& ');
  return new DOMParser().parseFromString(spaced, 'text/html').body;
}

/** The words of a part, without the lines that are drawn in tables of text. */
const wordsOf = (part: Element): string => part.textContent!.replace(/[\s─]+/g, ' ').trim();

/** All chapters, under their ids. They are read at the first need: at each key press that would delay the typing. */
const manuals = once((): HTMLElement => {
  const others = Object.values(window.HELP).flat();
  return readMarkup(
    window.HELP_CUSTOM +
      others.map(({ id, body }) => `<section id="${id}">${window.HELP_BODIES[id] || body}</section>`).join(''),
  );
});

/** The Custom Build manual by its sub-sections, and chapters without any as a whole. */
export const writtenInCustom = once((): SearchRecord[] =>
  generator.chapters.flatMap(({ id, number, title }) => {
    const sec = `${number}. ${title}`;
    const parts = all(`#${id} .help-sub[id]`, manuals());
    if (!parts.length) return all(`#${id}`, manuals()).map((chapter) => ({ id, sec, title, text: wordsOf(chapter) }));
    return parts.map((part) => {
      const [heading, ...rest] = part.children;
      return { id: part.id, sec, title: wordsOf(heading!), text: rest.map(wordsOf).join(' ') };
    });
  }),
);

export const writtenInOthers = once((): SearchRecord[] =>
  SETS.flatMap(({ id: set, group: sec }) =>
    (window.HELP[set] ?? []).map(({ id, title }) => ({
      id,
      sec,
      title: wordsOf(readMarkup(title)),
      text: wordsOf(manuals().querySelector(`#${id}`)!),
    })),
  ),
);

/** Paragraphs, steps, items of other lists and rows of tables: each can answer a question. Answers go with theirs. */
const piecesIn = (chapter: string, within?: ParentNode): Element[] =>
  all(
    `#${chapter} .help-body :is(p:not(.help-figure), pre, .steps, ul:not(.steps) > li, .help-tr):not(.help-th, .help-question + *)`,
    within,
  );

/** A question has its answer with it. */
const pieceText = (piece: Element): string =>
  piece.matches('.help-question') ? `${wordsOf(piece)} ${wordsOf(piece.nextElementSibling!)}` : wordsOf(piece);

/** All manuals, piece by piece. Pieces have no ids: "it-faq/2" is the third of its chapter. */
export const writtenPieces = once((): SearchRecord[] =>
  SETS.flatMap(({ label, chapters }) =>
    chapters.flatMap(({ id, title }) =>
      piecesIn(id, manuals()).map((piece, at) => {
        const heading = piece.closest('.help-sub')?.querySelector('.help-h3');
        return {
          id: `${id}/${at}`,
          sec: `${label}: ${title}`,
          title: heading ? wordsOf(heading) : title,
          text: pieceText(piece),
        };
      }),
    ),
  ).filter(({ text }) => text),
);

/** What a record's id stands for in the page. */
export function findPlace(id: string): Element | null | undefined {
  const [chapter, at] = id.split('/') as [string, string?];
  return at ? piecesIn(chapter)[Number(at)] : byId(chapter);
}
