import { definitions } from './definitions';
import { macroPlaces } from './macros';
import type { Place, SourceView } from './view';

const WORD = /(\.\s*)?\b([A-Za-z_]\w*)\b(\s*\()?/g;

/** Of each function that was looked through: what it runs itself. */
const known = new WeakMap<Place, ReadonlyMap<string, readonly Place[]>>();

/** What a piece of code names, of all that this source defines. A method's name begins with a dot. */
function named(source: SourceView, piece: Place): ReadonlyMap<string, readonly Place[]> {
  const [functions, macros] = [definitions(source), macroPlaces(source)];
  const found = new Map<string, readonly Place[]>();
  for (const [, isMethod, word, isCall] of source.code.slice(piece.start, piece.end).matchAll(WORD)) {
    const macro = isMethod ? undefined : macros.get(word!);
    const places = macro ? [macro] : isCall && functions.get(word!);
    if (places) found.set(isMethod ? `.${word}` : word!, places);
  }
  return found;
}

/** A piece of code and the bodies of all functions, methods and macros that run with it, but for those left out. */
export function reached(source: SourceView, piece: Place, without: readonly string[] = []): Place[] {
  const seen = new Set(without);
  const pieces = [piece];
  // Grows with what is called.
  for (const part of pieces) {
    const names = known.get(part) ?? named(source, part);
    known.set(part, names);
    for (const [name, places] of names) {
      if (seen.has(name)) continue;
      seen.add(name);
      pieces.push(...places);
    }
  }
  return pieces;
}
