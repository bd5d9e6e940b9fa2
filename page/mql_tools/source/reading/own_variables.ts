/** Variables that a function has for itself. Others outside of it, and members of classes, may have the same names. */
import { argumentsAt, partsOf, VALUE } from './arguments';
import { definitions } from './definitions';
import { macroPlaces } from './macros';
import { oncePerSource } from './once_per_source';
import type { Place, SourceView } from './view';

/**
 * A brace, or a type with all that it declares: `int a = F(1, 2), b`. A static variable outlives its function. Only words
 * look back at what stands ahead of them: from each blank of a long comment that would take ages.
 */
const DECLARED = new RegExp(
  String.raw`[{}]|\b(?=[A-Za-z_])(?<=(?:[;{}]|\bfor\s*\()\s*(?:\bconst\s+)?)(?!(?:case|const|delete|do|else|return|static)\b)(\w+(?:::\w+)*)(?:<[^;{}()<>]*>)?[ \t*]+(?=[A-Za-z_])(${VALUE}(?:,${VALUE})*)`,
  'g',
);

/** "price" in `const double &price[] = 1`. */
const nameOf = (declared: string): string => /(\w+)\s*(?:[[(=]|$)/.exec(declared)?.[1] ?? '';

/** Where each name stands for such a variable: from its declaration to the end of that block. */
export const ownVariables = oncePerSource((source): ReadonlyMap<string, readonly Place[]> => {
  const { code } = source;
  const found = new Map<string, Place[]>();
  const add = (declared: string, place: Place): Place => {
    const name = nameOf(declared);
    if (!found.get(name)?.push(place)) found.set(name, [place]);
    return place;
  };
  for (const { bracket, start, end } of [...definitions(source).values()].flat()) {
    for (const parameter of argumentsAt(code, bracket)) add(parameter, { start, end });
    const blocks: Place[][] = [];
    for (const { 0: sign, 1: type, 2: list, index } of code.slice(start, end).matchAll(DECLARED)) {
      const at = start + index;
      if (sign === '{') blocks.push([]);
      else if (sign === '}') for (const place of blocks.pop() ?? []) place.end = at;
      else if (!macroPlaces(source).has(type!))
        blocks.at(-1)?.push(...partsOf(list!).map((declared) => add(declared, { start: at, end })));
    }
  }
  return found;
});

/** Whether a name stands for such a variable at a position. */
export const isOwn = (source: SourceView, name: string, at: number): boolean =>
  ownVariables(source)
    .get(name)
    ?.some(({ start, end }) => start <= at && at < end) ?? false;
