import type { Place, SourceView } from './view';

const MACRO = /^[ \t]*#[ \t]*define[ \t]+(\w+)(?:\([^()\n]*\))?((?:[^\\\n]|\\[\s\S])*)/gm;

const known = new WeakMap<SourceView, ReadonlyMap<string, Place>>();

/** Where a source says what the preprocessor puts in place of a word. */
export function macroPlaces(source: SourceView): ReadonlyMap<string, Place> {
  const found =
    known.get(source) ??
    new Map(
      Array.from(source.code.matchAll(MACRO), ({ 0: { length }, 1: name, 2: body, index }) => [
        name!,
        { start: index + length - body!.length, end: index + length },
      ]),
    );
  known.set(source, found);
  return found;
}

const texts = new WeakMap<SourceView, ReadonlyMap<string, string>>();

/** What the preprocessor puts in place of a word. */
export function macrosIn(source: SourceView): ReadonlyMap<string, string> {
  const found =
    texts.get(source) ??
    new Map(
      Array.from(macroPlaces(source), ([name, { start, end }]) => [
        name,
        source.code.slice(start, end).replace(/\\\n/g, '\n'),
      ]),
    );
  texts.set(source, found);
  return found;
}
