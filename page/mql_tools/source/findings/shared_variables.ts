/** Variables that functions share: those that stand outside of them, and the terminal's own. */
import { oncePerSource } from '../reading/once_per_source';
import { isOwn, ownVariables } from '../reading/own_variables';
import type { Place, SourceView } from '../reading/view';

const ARGUMENT = String.raw`\s*((?:[^,()]|\([^()]*\))*)`;
const GLOBAL = new RegExp(String.raw`\bGlobalVariable(\w+)\s*\(${ARGUMENT}(?:,${ARGUMENT})?`, 'g');
export const SHARED = 'GlobalVariable_';

/** Variables of the terminal, written as the others are. */
const withShared = (code: string): string =>
  code.replace(GLOBAL, (_, action: string, key: string, value = '') => {
    const name = SHARED + key.trim().replace(/\W/g, '_');
    if (action === 'Set') return `(${name} = ${value}`;
    if (action === 'SetOnCondition') return `(${name}, ${name} = ${value}`;
    if (action === 'Temp') return `(${name} = 0`;
    return action === 'Del' ? `(${name} = NULL` : `(${name}`;
  });

const wordsIn = (pieces: readonly string[]): ReadonlySet<string> => new Set(pieces.join(' ').match(/\w+/g));

/** What stands outside of functions: among its words are all variables that functions share. */
function outsideFunctions({ code }: SourceView): string[] {
  const open: boolean[] = [];
  const pieces: string[] = [];
  let from = 0;
  for (const { 0: sign, index } of code.matchAll(/[{}]/g)) {
    const piece = code.slice(from, index);
    if (!open.includes(true)) pieces.push(piece.replace(/\([^()]*\)/g, ' '));
    if (sign === '}') open.pop();
    else open.push(/\)\s*(?:\b(?:const|override|final)\s*)*$|\)\s*:[^;]*$/.test(piece));
    from = index + 1;
  }
  return [...pieces, code.slice(from)];
}

export const sharedWords = (source: SourceView): ReadonlySet<string> => wordsIn(outsideFunctions(source));

/** With those of static declarations: among them is what outlives a tick. */
export const lastingWords = (source: SourceView): ReadonlySet<string> =>
  wordsIn([...outsideFunctions(source), ...(source.code.match(/\bstatic\b[^;]*/g) ?? [])]);

/** Words that also name a variable which a function has for itself. No member of an object is meant by them. */
const ambiguous = oncePerSource((source) => {
  const lasting = lastingWords(source);
  const names = [...ownVariables(source).keys()].filter((name) => lasting.has(name));
  return new RegExp(String.raw`\b(?=[A-Za-z_])(?<!(?:\.|::)\s*)(?:${names.join('|') || '(?!)'})\b`, 'g');
});

/** A piece of code in which a name that functions share stands for nothing else. */
export const sharedCode = (source: SourceView, { start, end }: Place): string =>
  withShared(
    source.code
      .slice(start, end)
      .replace(ambiguous(source), (name, at: number) => (isOwn(source, name, start + at) ? `own_${name}` : name)),
  );
