import { mqlPattern } from '../../../strategy/mql_pattern';
import { oncePerSource } from './once_per_source';
import type { Place } from './view';

const MACRO = mqlPattern(/^[ \t]*#[ \t]*define[ \t]+(\w+)(?:\([^()\n]*\))?((?:[^\\\n]|\\[\s\S])*)/gm);

/** Where a source says what the preprocessor puts in place of a word. */
export const macroPlaces = oncePerSource(
  ({ code }): ReadonlyMap<string, Place> =>
    new Map(
      Array.from(code.matchAll(MACRO), ({ 0: { length }, 1: name, 2: body, index }) => [
        name!,
        { start: index + length - body!.length, end: index + length },
      ]),
    ),
);

/** What the preprocessor puts in place of a word. */
export const macrosIn = oncePerSource(
  (source): ReadonlyMap<string, string> =>
    new Map(
      Array.from(macroPlaces(source), ([name, { start, end }]) => [
        name,
        source.code.slice(start, end).replace(/\\\n/g, '\n'),
      ]),
    ),
);
