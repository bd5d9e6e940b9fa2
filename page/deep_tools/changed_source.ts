/** Puts the changes of the Blueprint and of the simulator into a source, which else stays as its author wrote it. */
import { oneLine } from '../ea_codegen/mql';
import { type Input, placeForLines, type SourceView } from '../mql_tools/source/view';

/** Whole lines that go in behind a position. */
export interface Insertion {
  at: number;
  lines: string;
}

/** Inputs and variables behind a position, with an empty line on both sides. */
export function declarations({ text }: SourceView, at: number, lines: string): Insertion {
  const isCrowded = /^.*\n.*\S/.test(text.slice(at));
  return { at, lines: `\n${lines}${isCrowded ? '\n' : ''}` };
}

/** Another value for an input. What it was stands behind it. */
export interface ValueChange {
  input: Input;
  value: string;
  mark: string;
}

export const markOf = (tool: string, was: string): string => ` // [${tool}: was ${oneLine(was)}]`;

/** Code behind the declaration would become part of the comment. */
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

/** All places are those of the unchanged source. */
export function changedSource(
  { text }: SourceView,
  changes: readonly ValueChange[],
  insertions: readonly Insertion[],
): string {
  const splices = [...changes.flatMap((change) => changeOf(text, change)), ...insertionsOf(text, insertions)];
  let result = '';
  let at = 0;
  for (const { start, end, piece } of splices.toSorted((a, b) => a.start - b.start)) {
    result += text.slice(at, start) + piece;
    at = end;
  }
  return result + text.slice(at);
}
