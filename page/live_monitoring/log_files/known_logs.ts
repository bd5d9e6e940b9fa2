/**
 * Programs only add to their logs, and logs are copied while they are written. So two files are one log where one of
 * them begins with all lines of the other; the last of those may have been cut.
 */
import { readFields } from './decision_logs/contract';

export interface KnownLog {
  /** Only logs of one name are compared. */
  name: string;
  /** For each line, what all text up to its last column comes to. */
  marks: number[];
  last: string;
  /** What the text before the last line comes to. */
  before: number;
  /** Lines that were understood. */
  recognised: number;
}

export const newKnownLog = (name: string): KnownLog => ({ name, marks: [], last: '', before: 0, recognised: 0 });

/** What text comes to with the characters from one place to another. */
function addText(before: number, text: string, from: number, to: number): number {
  let sum = before;
  for (let at = from; at < to; at++) sum = (Math.imul(sum, 31) + text.charCodeAt(at)) & 0x3fffffff;
  return sum;
}

/** A line and its place in its file. */
interface Line {
  text: string;
  at: number;
  before: number;
  mark: number;
}

/** A day log’s line begins with the millisecond at which it was written. What follows can be long, and tells no more. */
const BEGINNING = 24;

/** Takes the lines of a file, one after the other. */
export function createMarker(isRows: boolean): (text: string) => Line {
  let at = 0;
  let sum = 0;
  return (text) => {
    const before = sum;
    const end = isRows ? text.length : Math.min(text.length, BEGINNING);
    const lastColumn = isRows ? Math.max(0, text.lastIndexOf(',')) : 0;
    const mark = addText(before, text, 0, lastColumn);
    sum = addText(mark, text, lastColumn, end) + 1;
    return { text, at: at++, before, mark };
  };
}

/** Whether a file is like a known log up to this line. */
function isLike({ marks, last, before }: KnownLog, line: Line, isEnd: boolean): boolean {
  const { text, at, mark } = line;
  if (at >= marks.length) return true;
  if (at === marks.length - 1)
    return line.before === before && (text.startsWith(last) || (isEnd && last.startsWith(text)));
  // Of a row that was cut, nothing is lost.
  return marks[at] === mark || (isEnd && at > 0 && !readFields(text));
}

/** Finds the log of that name that a file belongs to. */
export function createSearch(known: readonly KnownLog[], name: string, isRows: boolean) {
  const markLine = createMarker(isRows);
  let alike = known.filter((log) => log.name === name && log.marks.length);
  let hasLines = false;
  return {
    /** Takes the file's next line, and tells whether more lines can tell more. */
    take(text: string, isEnd: boolean): boolean {
      const line = markLine(text);
      hasLines = true;
      alike = alike.filter((log) => isLike(log, line, isEnd));
      return alike.some(({ marks }) => marks.length > line.at + 1);
    },
    found: (): KnownLog | undefined =>
      hasLines ? alike.sort((a, b) => b.marks.length - a.marks.length)[0] : undefined,
  };
}

/** Notes a line, unless it is known already. The last one may be whole by now: then its former text is returned. */
export function noteLine(log: KnownLog, { text, at, before, mark }: Line): 'known' | 'new' | { cut: string } {
  const { marks, last } = log;
  const isLast = at === marks.length - 1;
  if (at < marks.length && !(isLast && text.length > last.length)) return 'known';
  marks[at] = mark;
  Object.assign(log, { last: text, before });
  return isLast ? { cut: last } : 'new';
}
