/** Exits may wait for what the search for new trades reckons: where that rests, the positions stay open. */
import { runIn } from '../reading/reached';
import { statementsIn } from '../reading/statements';
import type { Place, SourceView } from '../reading/view';
import { sharedWords } from './locks';
import { exitsIn, mayOpen, opensIn } from './trading';

const WRITTEN =
  /(?:\+\+|--)\s*([A-Za-z_]\w*)|\b([A-Za-z_]\w*)\s*(?:\[[^\]]*\]\s*)?(?:[-+*/|&^%]?=(?!=)|\+\+|--)|\b(?:Copy\w+|SymbolInfoTick)\s*\([^;]*?,\s*([A-Za-z_]\w*)\s*\)|\b([A-Za-z_]\w*)\s*\.\s*Refresh\w*\s*\(/g;

const inside = ({ start, end }: Place): Place => ({ start: start + 1, end: end - 1 });

/** The variables that a piece of code sets, also when it opens no trade. */
function writtenIn(source: SourceView, piece: Place, seen = new Set<Place>()): string[] {
  return statementsIn(source.code, piece).flatMap((statement) => {
    if (opensIn(source, statement)) return [];
    const own = Array.from(
      source.code.slice(statement.start, statement.end).matchAll(WRITTEN),
      (found) => found.slice(1).find(Boolean)!,
    );
    const called = [...runIn(source, statement).values()].flat().filter((body) => !seen.has(body));
    for (const body of called) seen.add(body);
    return [...own, ...called.flatMap((body) => writtenIn(source, inside(body), seen))];
  });
}

/** All words of the statements that look after positions, and of what they call for it. */
function wordsOfExits(source: SourceView, piece: Place, seen = new Set<Place>()): string[] {
  return statementsIn(source.code, piece).flatMap((statement) =>
    exitsIn(source, statement) ? wordsWithCalls(source, statement, seen) : [],
  );
}

function wordsWithCalls(source: SourceView, piece: Place, seen: Set<Place>): string[] {
  const called = [...runIn(source, piece).values()].flat().filter((body) => !seen.has(body));
  for (const body of called) seen.add(body);
  return [
    ...(source.code.slice(piece.start, piece.end).match(/[A-Za-z_]\w*/g) ?? []),
    ...called.flatMap((body) => {
      if (exitsIn(source, body)) return wordsOfExits(source, inside(body), seen);
      return mayOpen(source, body) ? [] : wordsWithCalls(source, body, seen);
    }),
  ];
}

const known = new WeakMap<SourceView, ReadonlySet<string>>();

/** The variables that may decide on exits. */
function readByExits(source: SourceView): ReadonlySet<string> {
  const handlers = ['OnTick', 'OnTimer', 'OnTrade', 'OnTradeTransaction', 'OnBookEvent'];
  const shared = sharedWords(source);
  const found =
    known.get(source) ??
    new Set(
      handlers
        .flatMap((name) => source.body(name) ?? [])
        .flatMap((body) => wordsOfExits(source, body))
        .filter((word) => shared.has(word)),
    );
  known.set(source, found);
  return found;
}

/** Whether exits read what only this piece of code keeps up to date. */
export const feedsExits = (source: SourceView, piece: Place): boolean => {
  const read = readByExits(source);
  return read.size > 0 && writtenIn(source, piece).some((name) => read.has(name));
};
