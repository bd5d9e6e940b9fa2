import type { CustomIndicatorSlot } from '../../../strategy/records';
import { literal, number, shownInput } from '../../mql';

type Parameter = CustomIndicatorSlot['params'][number];

/** Constants of MQL5 itself. The names of an indicator's own enumeration mean nothing outside its file. */
const CONSTANT = new RegExp(
  `^(${[
    'PRICE_(CLOSE|OPEN|HIGH|LOW|MEDIAN|TYPICAL|WEIGHTED)',
    'MODE_(SMA|EMA|SMMA|LWMA)',
    'PERIOD_(CURRENT|M(1|2|3|4|5|6|10|12|15|20|30)|H(1|2|3|4|6|8|12)|D1|W1|MN1)',
    'VOLUME_(TICK|REAL)',
    'STO_(LOWHIGH|CLOSECLOSE)',
    'STYLE_(SOLID|DASH|DOT|DASHDOT|DASHDOTDOT)',
    'CORNER_(LEFT|RIGHT)_(UPPER|LOWER)',
    'true|false',
  ].join('|')})$`,
);

/** Colours and dates as their sources write them: clrRed, C'1,2,3', D'2024.01.01 12:00'. */
const LITERALS: [type: string, form: RegExp][] = [
  ['color', /^(clr[A-Z]\w*|C'\s*\w+\s*,\s*\w+\s*,\s*\w+\s*')$/],
  ['datetime', /^D'[\d.: ]*'$/],
];
const literalType = (value: string): string | undefined => LITERALS.find(([, form]) => form.test(value))?.[0];

/** A parameter's value as MQL5. */
function writeValue({ name, type, value }: Parameter, label: string): string {
  if (type === 'string') return literal(value);
  if (type === 'bool') return String(value.toLowerCase() === 'true');
  if (CONSTANT.test(value) || literalType(value)) return value;
  if (value !== '' && Number.isFinite(Number(value))) return number(value);
  const fault = 'is neither a number nor a name that MQL5 has, such as PRICE_CLOSE or clrRed';
  throw new Error(`Custom indicator "${label}", parameter "${name}": "${value}" ${fault}.`);
}

/** An enumeration given as a number is one: MQL5 turns no constant number into an enumeration. */
function typeOf({ type, value }: Parameter): string {
  if (['double', 'bool', 'string'].includes(type)) return type;
  if (type === 'ENUM_APPLIED_PRICE' && value.startsWith('PRICE_')) return type;
  return literalType(value) ?? 'int';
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
  const values = params.map((parameter) => writeValue(parameter, label));
  return {
    inputs: params.map((parameter, index) =>
      shownInput(typeOf(parameter), names[index]!, values[index]!, parameter.name),
    ),
    values,
  };
}
