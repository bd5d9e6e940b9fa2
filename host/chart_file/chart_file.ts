import { readFileSync } from 'node:fs';

/** Charts and chart templates are the same kind of file: lines in UTF-16 with its mark, in Windows' line ends. */
export const printChart = (lines: string[]): Buffer => Buffer.from(`\uFEFF${lines.join('\r\n')}\r\n`, 'utf16le');

/** The terminal's own text files are UTF-16 with its mark; what other programs write there has letters of one byte. */
export function readTerminalText(file: string): string {
  const bytes = readFileSync(file);
  const marked = bytes[0] === 0xff && bytes[1] === 0xfe;
  return marked ? bytes.toString('utf16le', 2) : bytes.toString('latin1');
}

export type Input = [name: string, value: string];

export interface Expert {
  /** Without ".ex5". */
  name: string;
  /** Folders from "Experts" down to the file's. */
  folder: string[];
  inputs: Input[];
  /** The line that says what the expert may do; a new chart lets it trade. */
  rights?: string;
}

/** Attaches an engine to the chart. */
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
  /** As they are, with what their ends may hold of a Windows line end. */
  lines: string[];
  symbol: string;
  /** The places of the expert's first and last line. */
  from: number;
  to: number;
  name: string;
  path: string;
  /** Empty where the chart has no such line. */
  rights: string;
  inputs: Input[];
}

const valueIn = (line: string): string => line.slice(line.indexOf('=') + 1);
const withoutEnd = (line: string): string => (line.endsWith('\r') ? line.slice(0, -1) : line);

/** What stands between a chart's own expert tags. */
function parseExpert(block: string[]): Pick<Chart, 'name' | 'path' | 'rights' | 'inputs'> {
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

/** Reads a chart's own expert; those of its windows and hundreds of drawn objects stand deeper. */
export function parseChart(text: string): Chart | undefined {
  // The terminal may be writing it at this moment.
  if (!text.trimEnd().endsWith('</chart>')) return undefined;
  const lines = text.split('\n');
  if (lines.at(-1) === '') lines.pop();
  let [depth, from, to, symbol] = [0, -1, -1, ''];
  for (let n = 0; n < lines.length; n++) {
    const line = lines[n]!;
    if (depth === 1 && line.startsWith('symbol=')) symbol = valueIn(line).trim();
    // Thousands of lines are no tags, and most show it in their first letter.
    if (line.charCodeAt(0) > 60) continue;
    const [, closing, tag] = /^\s*<(\/?)([a-z_]+)>\s*$/.exec(line) ?? [];
    if (!tag) continue;
    if (tag === 'expert' && !closing && depth === 1 && from < 0) from = n;
    if (tag === 'expert' && closing && depth === 2 && from >= 0 && to < 0) to = n;
    depth += closing ? -1 : 1;
  }
  if (to < 0) return undefined;
  return { lines, symbol, from, to, ...parseExpert(lines.slice(from + 1, to).map(withoutEnd)) };
}

/** The same chart with another expert on it. */
export const printWithExpert = ({ lines, from, to }: Chart, expert: Expert): Buffer =>
  printChart([...lines.slice(0, from).map(withoutEnd), ...expertBlock(expert), ...lines.slice(to + 1).map(withoutEnd)]);
