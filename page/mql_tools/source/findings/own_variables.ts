/** Variables that a function has for itself, though a member of some object elsewhere has the same name. */
import { countUpTo } from '../../../report_analysis/figures/series';
import { mqlPattern } from '../../../strategy/mql_pattern';
import { definitions } from '../reading/definitions';
import { oncePerSource } from '../reading/once_per_source';
import type { Place, SourceView } from '../reading/view';
import { lastingWithoutObject } from './shared_variables';

const TYPES =
  'bool|u?char|u?short|u?int|u?long|float|double|string|datetime|color|ENUM_\\w+|Mql(?:DateTime|Rates|Tick|Trade\\w+)';
const OWN_TYPE = mqlPattern(/\b(?:class|struct|enum|union)\s+(\w+)/g);

/** One variable of a list with its value: `a[] = {1, 2}`. */
const PART = String.raw`(?:[^;,(){}]|\((?:[^()]|\((?:[^()]|\([^()]*\))*\))*\)|\{(?:[^{}]|\{[^{}]*\})*\})+`;

/** Any name, behind the object that it is reached through, if it is. */
const NAMED = mqlPattern(/(?:(?<=(?:(?<!(?:\.|::)\s*)\b([A-Za-z_]\w*)(?:\[[^\][]*\])?)?)(\.|::)\s*)?\b([A-Za-z_]\w*)/g);

/**
 * Finds what a piece of a function declares, at the beginning of a statement or among its parameters. Behind a word that may
 * be a macro it could be static, and what is no type for sure may be a macro itself. References and pointers lead to others.
 */
function declarationFinder({ code }: SourceView): (piece: string) => Set<string> {
  const types = [TYPES, ...Array.from(code.matchAll(OWN_TYPE), ([, type]) => type)].join('|');
  const declared = mqlPattern(
    String.raw`\b(?:${types})\b(?<=(?:[;:{}(,]|^[ \t]*#.*[^\\\n]\n)\s*(?:\bconst\s+)?\w+)\s+(?=[A-Za-z_])(${PART}(?:,${PART})*)`,
    'gm',
  );
  const name = mqlPattern(String.raw`^\s*(?:(?:const\s+)?(?:${types})\s+)?([A-Za-z_]\w*)\s*(?:[[(=]|$)`);
  return (piece) =>
    new Set(
      Array.from(piece.matchAll(declared)).flatMap(([, list]) =>
        Array.from(list!.matchAll(new RegExp(PART, 'g'))).flatMap(([part]) => name.exec(part)?.[1] ?? []),
      ),
    );
}

/**
 * By function, in their order, the names that stand for nothing else in it. Only where that is certain: a lock that is
 * taken for such a variable ends all trading. So methods have none, which name the members of their class as if they were
 * their own, and no variable that stands outside of functions is among them.
 */
const ownNames = oncePerSource((source) => {
  const { code } = source;
  const lasting = lastingWithoutObject(source);
  const declaredIn = declarationFinder(source);
  return Array.from(source.bodies).flatMap(([name, body]) => {
    if (body === 'several') return [];
    const place = definitions(source)
      .get(name)
      ?.find(({ start }) => start + 1 === body.start);
    if (!place) return [];
    const text = code.slice(place.bracket, place.end);
    const declared = declaredIn(text);
    for (const word of lasting) declared.delete(word);
    const names = new Set<string>();
    const doubtful = new Set<string>();
    for (const [, object, sign, word] of text.matchAll(NAMED))
      (declared.has((sign ? object : word) ?? '') ? names : doubtful).add(word!);
    for (const word of [...lasting, ...doubtful]) names.delete(word);
    return { start: place.start, end: body.end, names };
  });
});

const ends = oncePerSource((source) => ownNames(source).map(({ end }) => end));

/** Whether a name stands for such a variable all through the function that a piece of code belongs to. */
export function isOwn(source: SourceView, name: string, { start }: Place): boolean {
  const around = ownNames(source)[countUpTo(ends(source), start)];
  return around !== undefined && around.start <= start && around.names.has(name);
}
