/** What a change of the page's forms changes: in the strategy's record, in the configuration file, in the source. */
import { readStrategy, type Strategy } from '../../strategy/read_strategy';
import { writeExpert } from '../expert';

type Leaves = Map<string, string>;

/** Each value of the record by its path. */
function leaves(value: unknown, path = '', found: Leaves = new Map()): Leaves {
  if (value && typeof value === 'object') {
    if (Array.isArray(value)) found.set(`${path}.length`, String(value.length));
    for (const [key, field] of Object.entries(value)) leaves(field, path ? `${path}.${key}` : key, found);
  } else found.set(path, String(value));
  return found;
}

const count = (source: string): Lines => {
  const lines: Lines = new Map();
  for (const line of source.split('\n')) lines.set(line, (lines.get(line) ?? 0) + 1);
  return lines;
};

/** Some rows have no answer on some timeframes: then the refusal stands for the source. */
function sourceOf(strategy: Strategy): string {
  try {
    return writeExpert(strategy).source;
  } catch (error) {
    return `refused: ${(error as Error).message}`;
  }
}

/** What becomes of the forms: the rows' numbers go on, so the faults do without them. */
export function outcome() {
  const { strategy, faults } = readStrategy();
  return { source: sourceOf(strategy), faults: faults.map(({ text }) => text.replace(/\d+/g, '#')) };
}

export function state() {
  const { strategy } = readStrategy();
  const { timestamp, ...file } = window.exportConfig({ noDownload: true })!;
  return { strategy, fields: leaves(strategy), keys: leaves(file) };
}
type State = ReturnType<typeof state>;
type Lines = Map<string, number>;

export const linesOf = ({ strategy }: State): Lines => count(sourceOf(strategy));

const withoutCaption = (line: string) => line.trim().replace(/(?<=;) \/\/ .*/, '');
/** Says nothing about the setting that brought it. */
const FILLER = /^(return \w*;|static .*|\W*)$/;

/** The paths whose value differs; of a list that grew or shrank only its length. */
function changedFields(before: Leaves, after: Leaves): string[] {
  const changed = [...new Set([...before.keys(), ...after.keys()])].filter(
    (path) => before.get(path) !== after.get(path),
  );
  const lists = changed.filter((path) => path.endsWith('.length')).map((path) => path.slice(0, -'length'.length));
  return changed.filter((path) => path.endsWith('.length') || !lists.some((list) => path.startsWith(list)));
}

/** New lines, or those that are gone where nothing new stands; the first few name the place. */
function changedLines(before: Lines, after: Lines, most = 2): string[] {
  const more = (one: Lines, other: Lines) =>
    [...one]
      .filter(([line, n]) => n > (other.get(line) ?? 0))
      .map(([line]) => withoutCaption(line))
      .filter((line) => !FILLER.test(line));
  const added = more(after, before);
  const lines = added.length ? added : more(before, after).map((line) => `without ${line}`);
  return lines.length > most ? [...lines.slice(0, most), '…'] : lines;
}

/** The source follows from the record alone: without a change there it need not be written again. */
export function differences(before: State, lines: Lines, after: State) {
  const fields = changedFields(before.fields, after.fields);
  return {
    fields,
    keys: changedFields(before.keys, after.keys),
    lines: fields.length ? changedLines(lines, linesOf(after)) : [],
  };
}
