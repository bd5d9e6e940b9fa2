/** Puts the changes of the Blueprint and of the simulator into a source, which else stays as its author wrote it. */
import { oneLine } from '../../ea_codegen/mql';
import { placeForDeclarations, placeForFunctions } from '../../mql_tools/source/changes/places';
import { type Input, placeForLines } from '../../mql_tools/source/reading/view';
import { findName } from '../../strategy/mql_pattern';
import type { Named } from './expert';

/** Whole lines that go in behind a position. */
export interface Insertion {
  at: number;
  lines: string;
}

/** What is added to a source besides changed values. */
export interface Additions {
  /** Inputs and variables. */
  declarations: readonly string[];
  /** Lines in functions that are there. */
  lines: readonly Insertion[];
  functions: readonly string[];
}

/** What was asked for and this source cannot take. */
export interface NotApplied {
  title: string;
  reason: string;
}

/** Another value for an input. The comment `mark` behind it says what the value was. */
export interface ValueChange {
  input: Input;
  value: string;
  mark: string;
}

export const markOf = (tool: string, was: string): string => ` // [${tool}: was ${oneLine(was)}]`;

/** Whether code follows a declaration in its line. It gets its own line, or the added comment would swallow it. */
const isFollowedByCode = (text: string, end: number): boolean => /^[ \t]*(?!\/\/)\S/.test(text.slice(end, end + 200));

interface Splice {
  start: number;
  end: number;
  piece: string;
}

const changeOf = (text: string, { input, value, mark }: ValueChange): Splice[] => [
  { ...input.place, piece: input.value ? value : ` = ${value}` },
  {
    start: input.declaration.end,
    end: input.declaration.end,
    piece: mark + (isFollowedByCode(text, input.declaration.end) ? '\n' : ''),
  },
];

/** Lines for the same place keep their order. */
function insertionsOf(text: string, insertions: readonly Insertion[]): Splice[] {
  const sorted = insertions.toSorted((a, b) => a.at - b.at);
  return sorted.map(({ at: position, lines }, index) => {
    const { at, close } = placeForLines(text, position);
    const isLast = sorted[index + 1]?.at !== position;
    return { start: at, end: at, piece: `\n${lines}${isLast ? close : ''}` };
  });
}

/** Declarations go above all lines that use them, new functions below all that they read. */
function placed({ source, magic }: Named, { declarations, lines, functions }: Additions): Insertion[] {
  const declared = placeForDeclarations(source, Math.min(source.text.length, ...lines.map(({ at }) => at)));
  const reads = Math.max(declared, magic ? findName(source.code, magic) : 0);
  const isCrowded = /^.*\n.*\S/.test(source.text.slice(declared));
  const among = (at: number, pieces: readonly string[], close = ''): Insertion[] =>
    pieces.length ? [{ at, lines: `\n${pieces.join('\n\n')}${close}` }] : [];
  return [
    ...among(declared, declarations, isCrowded ? '\n' : ''),
    ...lines,
    ...among(placeForFunctions(source, reads), functions),
  ];
}

/** Writes changed values and additions into a source. All their places are those of the unchanged source. */
export function changedSource(expert: Named, changes: readonly ValueChange[], additions: Additions): string {
  const { text } = expert.source;
  const splices = [
    ...changes.flatMap((change) => changeOf(text, change)),
    ...insertionsOf(text, placed(expert, additions)),
  ];
  let result = '';
  let at = 0;
  for (const { start, end, piece } of splices.toSorted((a, b) => a.start - b.start)) {
    result += text.slice(at, start) + piece;
    at = end;
  }
  return result + text.slice(at);
}
