import type { SourceView } from './view';

const MACRO = /^[ \t]*#[ \t]*define[ \t]+(\w+)(?:\([^()\n]*\))?((?:[^\\\n]|\\[\s\S])*)/gm;

const known = new WeakMap<SourceView, ReadonlyMap<string, string>>();

/** What the preprocessor puts in place of a word. */
export function macrosIn(source: SourceView): ReadonlyMap<string, string> {
  const found =
    known.get(source) ??
    new Map(Array.from(source.code.matchAll(MACRO), ([, name, body]) => [name!, body!.replace(/\\\n/g, '\n')]));
  known.set(source, found);
  return found;
}
