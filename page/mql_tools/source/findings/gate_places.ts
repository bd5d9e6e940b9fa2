import { matchAt } from '../reading/match_at';
import { runIn } from '../reading/reached';
import { behindBracket, statementsIn } from '../reading/statements';
import type { Place, SourceView } from '../reading/view';
import { lockFinder } from './locks';
import { feedsExits } from './signals';
import { behindManagement, managementIn, opensNothing } from './tick';
import { exitsIn, mayOpen } from './trading';

/** What would rest with new trades if a piece of code were left out. */
const restsIn = (source: SourceView, piece: Place): 'seen' | 'unread' | undefined =>
  managementIn(source.code.slice(piece.start, piece.end)).length || feedsExits(source, piece)
    ? 'seen'
    : exitsIn(source, piece);

/**
 * What stands between the braces of a function or method that opens trades, if lines can end it: it returns nothing, and
 * is the only one that can be meant.
 */
function entryOf(source: SourceView, call: string, bodies: readonly Place[]): Place | undefined {
  const name = call.replace('.', '');
  const own = source.body(name);
  const isOwn = ({ start }: Place) => own !== undefined && start + 1 === own.start;
  const meant = own && name === call ? bodies.filter(isOwn) : bodies.filter((body) => !isOwn(body));
  const [body, other] = meant;
  if (!body || other) return undefined;
  const header = source.code.slice(0, body.start).slice(-500);
  const isVoid = new RegExp(`\\bvoid\\s+(?:\\w+\\s*::\\s*)?${name}\\s*\\([^;{}]*$`).test(header);
  return isVoid ? { start: body.start + 1, end: body.end - 1 } : undefined;
}

/** What stands between the braces of an `if` that leads all entries of a function, as for each new bar. */
function entryBlock(source: SourceView, block: Place, body: Place): Place | undefined {
  const { code } = source;
  const entry = statementsIn(code, block).find((statement) => mayOpen(source, statement, opensNothing(source)));
  const condition = entry && matchAt(/if\s*(?=\()/y, code, entry.start);
  if (!condition) return undefined;
  const start = entry.start + condition[0].length;
  const behind = behindBracket(code, start);
  const brace = matchAt(/\s*\{/y, code, behind);
  if (!brace) return undefined;
  const inner = { start: behind + brace[0].length, end: behindBracket(code, behind + brace[0].length - 1) - 1 };
  const others = [
    { start, end: behind },
    { start: inner.end, end: body.end },
  ];
  const isAlone = !others.some((other) => mayOpen(source, other, opensNothing(source)));
  return isAlone && !lockFinder(source, block)(entry.start) ? inner : undefined;
}

/** In a function itself. */
function freePlace(
  source: SourceView,
  theirs: SourceView,
  body: Place,
  isWatched: true | undefined,
): number | undefined {
  for (let block: Place | undefined = body; block; block = entryBlock(theirs, block, body)) {
    const place = behindManagement(source, block, block === body ? isWatched : true);
    if (!restsIn(theirs, { start: place, end: body.end })) return place;
  }
  return undefined;
}

/**
 * The places in a function, or in those that it calls to open trades, behind which nothing looks after positions. None
 * where one of them opens trades ahead of such a thing, or where nobody can tell.
 */
function freePlaces(source: SourceView, theirs: SourceView, body: Place, seen: Set<number>): number[] | undefined {
  if (seen.has(body.start)) return [];
  seen.add(body.start);
  const place = freePlace(source, theirs, body, seen.size > 1 || undefined);
  if (place !== undefined) return [place];
  const called = runIn(theirs, body);
  const harmless = opensNothing(theirs);
  if (mayOpen(theirs, body, [...called.keys(), ...harmless])) return undefined;
  const places: number[] = [];
  for (const [name, bodies] of called) {
    if (harmless.includes(name) || !bodies.some((one) => mayOpen(theirs, one, harmless))) continue;
    const entry = entryOf(theirs, name, bodies);
    const found = entry && freePlaces(source, theirs, entry, seen);
    if (!found) return undefined;
    places.push(...found);
  }
  return places;
}

/**
 * Where lines that end a function keep new trades away, and what else they stop. `theirs` is the same source without what
 * was added to it before.
 */
export function gatePlaces(source: SourceView, theirs: SourceView, tick: Place) {
  const free = freePlaces(source, theirs, tick, new Set());
  if (free?.length) return { places: free };
  const place = behindManagement(source, tick);
  return { places: [place], stopsExits: restsIn(theirs, { start: place, end: tick.end }) };
}
