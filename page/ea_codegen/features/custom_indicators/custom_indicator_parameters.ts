import { colourOf, constantOf } from '../../../strategy/mql_names';
import type { CustomIndicatorSlot } from '../../../strategy/records';
import { literal, number, shownInput } from '../../mql';

type Parameter = CustomIndicatorSlot['params'][number];

/** Colours and dates in the form of their own that MQL5 has: C'1,2,3', D'2024.01.01 12:00'. */
const LITERALS: [type: string, form: RegExp][] = [
  ['color', /^C'\s*\w+\s*,\s*\w+\s*,\s*\w+\s*'$/],
  ['datetime', /^D'[\d.: ]*'$/],
];

/** What a value says and the type that holds it; nothing for what means something in the indicator's own file alone. */
function readValue(value: string): { type: string; text: string } | undefined {
  const colour = colourOf(value);
  if (colour) return { type: 'color', text: colour };
  const constant = constantOf(value);
  if (constant) return { type: constant.startsWith('DBL_') ? 'double' : 'int', text: constant };
  const [literalType] = LITERALS.find(([, form]) => form.test(value)) ?? [];
  if (literalType) return { type: literalType, text: value };
  if (value === '' || !Number.isFinite(Number(value))) return undefined;
  return { type: Number.isInteger(Number(value)) ? 'int' : 'double', text: number(value) };
}

const SWITCH: Record<string, string> = { true: 'true', 1: 'true', false: 'false', 0: 'false' };

/** A parameter as an input: its type, and its value as MQL5. */
function write({ name, type, value }: Parameter, label: string): { type: string; text: string } {
  const refused = (fault: string) =>
    new Error(`Custom indicator "${label}", parameter "${name}": "${value}" ${fault}.`);
  // The text that a source calls NULL is an empty one
  if (type === 'string') return { type, text: value === 'NULL' ? '""' : literal(value) };
  if (type === 'bool') {
    const text = SWITCH[value.toLowerCase()];
    if (!text) throw refused('is neither true nor false');
    return { type, text };
  }
  const read = readValue(value);
  if (!read) throw refused('is neither a number nor a name that MQL5 has, such as PRICE_CLOSE or clrRed');
  // An enumeration given as a number is one: MQL5 turns no constant number into an enumeration
  const isPrice = type === 'ENUM_APPLIED_PRICE' && read.text.startsWith('PRICE_');
  return { ...read, type: type === 'double' || isPrice ? type : read.type };
}

/** Input names that MQL5 accepts, of at most 63 characters and each of them once: "Period", "Period_2". */
function inputNames(prefix: string, params: readonly Parameter[]): string[] {
  const taken = new Set([`${prefix}Name`]);
  return params.map(({ name }) => {
    const base = `${prefix}${name.trim().replace(/\W+/g, '_').slice(0, 50) || 'param'}`;
    let free = base;
    for (let count = 2; taken.has(free); count++) free = `${base}_${count}`;
    taken.add(free);
    return free;
  });
}

/** The parameters of a slot as inputs, whose names open with `prefix`, and as the arguments of its handle. */
export function writeParameters(prefix: string, { label, params }: CustomIndicatorSlot) {
  const names = inputNames(prefix, params);
  const written = params.map((parameter) => write(parameter, label));
  return {
    inputs: written.map(({ type, text }, index) => shownInput(type, names[index]!, text, params[index]!.name)),
    values: written.map(({ text }) => text),
  };
}
