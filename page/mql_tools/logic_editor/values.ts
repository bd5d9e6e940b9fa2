import { mqlPattern } from '../../strategy/mql_pattern';
import { asMql } from '../source/changes/typed_value';
import type { Input, SourceView } from '../source/reading/view';

/** A value that stands in the source, of an input or else of a variable. */
export type Value = Pick<Input, 'type' | 'value' | 'place'>;

/** An input can be declared again in a branch of `#ifdef`. */
export function findValues(source: SourceView, name: string): Value[] {
  const inputs = source.inputs.filter((input) => input.name === name);
  return inputs.length ? inputs : [findVariable(source, name) ?? []].flat();
}

function findVariable({ text, code }: SourceView, name: string): Value | undefined {
  const found = mqlPattern(
    `(?<![.\\w])${name}\\s*=\\s*(?:(?<string>"[^"]*")|(?<bool>true|false)\\b|(?<double>[-+]?[\\d.]+)(?![.\\w]))`,
  ).exec(code);
  if (!found) return undefined;
  const [type, value] = Object.entries(found.groups!).find(([, part]) => part !== undefined)!;
  const end = found.index + found[0].length;
  const place = { start: end - value.length, end };
  return { type, place, value: text.slice(place.start, end) };
}

const MARK = ';  // Logic Editor';

/** A comment alone, or nothing, stands behind the value and ends on its line. */
const ONLY_COMMENT = /^\s*;\s*(?:\/\/.*|\/\*(?:(?!\*\/).)*\*\/\s*)?$/;

/**
 * Writes a typed value and marks its line. What stood behind the old value goes into the mark's comment, so a line that
 * holds more code gets no mark, and one that has a mark no second one.
 */
export function writeValue(source: SourceView, value: Value, typed: string): SourceView {
  const { end } = value.place;
  const behind = source.text.slice(end, source.lineAt(end).end);
  const takesMark = ONLY_COMMENT.test(behind) && !behind.startsWith(MARK);
  return source.setValue(value, asMql(value.type, typed) + (takesMark ? MARK : ''));
}
