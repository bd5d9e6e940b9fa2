import { readFileSync } from 'node:fs';

/** Charts and chart templates are the same kind of file: UTF-16 with a byte order mark and Windows' line ends. */
export const printChart = (lines: string[]): Buffer => Buffer.from(`\uFEFF${lines.join('\r\n')}\r\n`, 'utf16le');

/** The terminal's own text files are UTF-16 with a byte order mark. In other programs' files, a letter is one byte. */
export function readTerminalText(file: string): string {
  const bytes = readFileSync(file);
  const marked = bytes[0] === 0xff && bytes[1] === 0xfe;
  return marked ? bytes.toString('utf16le', 2) : bytes.toString('latin1');
}

export type Input = [name: string, value: string];

export interface Expert {
  /** Without ".ex5". */
  name: string;
  /** The folders from "Experts" down to the one that holds the file. */
  folder: string[];
  inputs: Input[];
  /** The line that says what the expert may do; a new chart lets it trade. */
  rights?: string;
}

/** The lines that attach an engine to a chart. */
export const expertBlock = ({ name, folder, inputs, rights = 'expertmode=1' }: Expert): string[] => [
  '<expert>',
  `name=${name}`,
  `path=${[...folder, name].join('\\')}.ex5`,
  ...(rights ? [rights] : []),
  '<inputs>',
  ...inputs.map(([input, value]) => `${input}=${value}`),
  '</inputs>',
  '</expert>',
];

/** A chart as the terminal saved it, with the expert on it. */
export interface Chart {
  text: string;
  symbol: string;
  /** The places in `text` at which the expert's lines begin and end. */
  from: number;
  to: number;
  name: string;
  path: string;
  /** The line that says what the expert may do; empty where the chart has none. */
  rights: string;
  inputs: Input[];
}

const linesOf = (text: string): string[] => text.split(/\r?\n/);
const valueIn = (line: string): string => line.slice(line.indexOf('=') + 1);

/** What stands between a chart's own expert tags. */
function parseExpert(text: string): Pick<Chart, 'name' | 'path' | 'rights' | 'inputs'> {
  const block = linesOf(text);
  const place = (tag: string) => block.findIndex((line) => line.trim() === tag);
  const start = place('<inputs>');
  const end = start < 0 ? start : place('</inputs>');
  const last = end < start ? block.length : end;
  const own = start < 0 ? block : [...block.slice(0, start), ...block.slice(last + 1)];
  const line = (name: string) => own.find((candidate) => candidate.startsWith(`${name}=`)) ?? '';
  return {
    name: valueIn(line('name')).trim(),
    path: valueIn(line('path')).trim(),
    rights: line('expertmode'),
    // Titles of groups are lines without a name.
    inputs: (start < 0 ? [] : block.slice(start + 1, last))
      .filter((input) => input.indexOf('=') > 0)
      .map((input) => [input.slice(0, input.indexOf('=')), valueIn(input)]),
  };
}

interface Tag {
  name: string;
  closes: boolean;
  /** The place of the tag's line, with the line's end. */
  from: number;
  to: number;
}

/** The lines that are tags. Most of a chart's thousands of lines are none, and are not looked at one by one. */
function* tagsIn(text: string): Generator<Tag> {
  const pattern = /<(\/?)([a-z_]+)>[^\S\n]*(?:\n|$)/y;
  for (let at = text.indexOf('<'); at >= 0; at = text.indexOf('<', at + 1)) {
    pattern.lastIndex = at;
    const [line, closing, name] = pattern.exec(text) ?? [];
    const from = text.lastIndexOf('\n', at) + 1;
    if (name && !text.slice(from, at).trim()) yield { name, closes: !!closing, from, to: at + line!.length };
  }
}

/** A chart without its last line is one that the terminal is writing at this moment. */
export const isWholeChart = (text: string): boolean => text.trimEnd().endsWith('</chart>');

/** Reads a chart's own expert; those of its windows and hundreds of drawn objects stand deeper. */
export function parseChart(text: string): Chart | undefined {
  if (!isWholeChart(text)) return undefined;
  let [depth, end, symbol] = [0, 0, ''];
  let [opening, closing]: (Tag | undefined)[] = [];
  for (const tag of tagsIn(text)) {
    const [, named] = (depth === 1 && /^symbol=(.*)$/m.exec(text.slice(end, tag.from))) || [];
    symbol = named?.trim() ?? symbol;
    if (tag.name === 'expert' && !tag.closes && depth === 1) opening ??= tag;
    if (tag.name === 'expert' && tag.closes && depth === 2 && opening) closing ??= tag;
    depth += tag.closes ? -1 : 1;
    end = tag.to;
    // Nearly always the drawn objects that follow hold nothing to look for.
    if (closing && !text.includes('\nsymbol=', end)) break;
  }
  if (!opening || !closing) return undefined;
  return { text, symbol, from: opening.from, to: closing.to, ...parseExpert(text.slice(opening.to, closing.from)) };
}

/** The same chart with another expert on it. */
export const printWithExpert = ({ text, from, to }: Chart, expert: Expert): Buffer =>
  printChart([
    ...linesOf(text.slice(0, from)).slice(0, -1),
    ...expertBlock(expert),
    ...linesOf(text.slice(to).trimEnd()),
  ]);
