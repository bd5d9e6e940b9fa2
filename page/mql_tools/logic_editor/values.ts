import { literal, number } from '../../ea_codegen/mql';
import type { Input, SourceView } from '../source/view';

/** A value that stands in the source: of an input, else of a variable with that name. */
export const findValue = (source: SourceView, name: string): Input | undefined =>
  source.input(name) ?? findVariable(source, name);

function findVariable({ text, code }: SourceView, name: string): Input | undefined {
  const found = new RegExp(`(?<![.\\w])${name}\\s*=\\s*("[^"]*"|[-+]?[\\d.]+(?![.\\w])|true\\b|false\\b)`).exec(code);
  if (!found) return undefined;
  const end = found.index + found[0].length;
  const place = { start: end - found[1]!.length, end };
  const type = /(\w*)\s*$/.exec(code.slice(Math.max(0, found.index - 40), found.index))![1]!;
  return { type, name, place, value: text.slice(place.start, end), caption: '' };
}

const isText = ({ type, value }: Input): boolean => type === 'string' || value.startsWith('"');

/** As someone would type it: a text without its quotes. */
export const plainValue = ({ value }: Input): string =>
  /^".*"$/.test(value) ? value.slice(1, -1).replace(/\\(.)/g, '$1') : value;

const WHOLE = /^u?(?:int|long|short|char)$/;

/** Why a declaration cannot take what was typed: the source would not compile, or trade with another value. */
export function whyRefused(input: Input, typed: string): string | undefined {
  const figure = Number(typed);
  const fits =
    /^(?:true|false)$/.test(typed) || (WHOLE.test(input.type) ? Number.isInteger(figure) : !Number.isNaN(figure));
  return isText(input) || fits ? undefined : `${input.type} ${input.name} cannot hold ${typed}.`;
}

const MARK = ';  // Logic Editor';

/** A comment alone, or nothing, stands behind the value and ends on its line. */
const ONLY_COMMENT = /^\s*;\s*(?:\/\/.*|\/\*(?:(?!\*\/).)*\*\/\s*)?$/;

/**
 * Writes a typed value and marks its line. What stood behind the old value goes into the mark's comment, so a line that
 * holds more code gets no mark, and one that has a mark no second one.
 */
export function writeValue(source: SourceView, input: Input, typed: string): SourceView {
  const value = isText(input) ? literal(typed) : /^[tf]/.test(typed) ? typed : number(typed);
  const behind = source.text.slice(input.place.end, source.lineAt(input.place.end).end);
  const takesMark = ONLY_COMMENT.test(behind) && !behind.startsWith(MARK);
  return source.setValue(input, takesMark ? `${value}${MARK}` : value);
}
