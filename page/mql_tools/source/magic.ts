import { isULVRGeneratedCode } from './own_source';
import { blockAround } from './statements';
import type { SourceView } from './view';

const KNOWN_MAGIC = ['Inp_MagicNumber', 'InpMagicNumber', 'MagicNumber'];
const WHOLE = 'u?(?:int|long|short)';

/** The input by which the Expert Advisor knows its positions. It is a number: `UseMagic` is none. */
export function magicOf(source: SourceView): string | undefined {
  const whole = new RegExp(`^${WHOLE}$`);
  const names = source.inputs.filter(({ type }) => whole.test(type)).map(({ name }) => name);
  return KNOWN_MAGIC.find((name) => names.includes(name)) ?? names.find((name) => /magic/i.test(name));
}

const CONSTANT = /^[ \t]*#[ \t]*define[ \t]+(\w*magic\w*)[ \t]+(?=[\w(])/gim;
const VARIABLE = new RegExp(`\\b${WHOLE}\\s+(\\w*magic\\w*)\\s*(?=[=;,])`, 'gi');

/** Neither inside of a function or class, nor a parameter. */
function isGlobal(code: string, place: number): boolean {
  if (blockAround(code, place)) return false;
  const before = code.slice(0, place).match(/[^;{}]*$/)![0];
  return before.split('(').length === before.split(')').length;
}

/** Variables and constants that may be it, where the source has no such input. */
const others = ({ code }: SourceView): string[] => [
  ...Array.from(code.matchAll(VARIABLE))
    .filter(({ index }) => isGlobal(code, index))
    .map(([, name]) => name!),
  ...Array.from(code.matchAll(CONSTANT), ([, name]) => name!),
];

const CAST = '(?:\\(\\s*\\w+\\s*\\)\\s*)?';
/** What each order is marked with. A request may also take over the number of the position that it changes. */
const MARKS = new RegExp(`(?:\\.\\s*magic\\s*=|\\bSetExpertMagicNumber\\s*\\()\\s*${CAST}([^;,)]*)`, 'g');
const FROM_POSITION = /^(?:PositionGetInteger\b|\w+\s*\.\s*Magic\b)/;

function isOnAllOrders({ code }: SourceView, name: string): boolean {
  const marks = Array.from(code.matchAll(MARKS), ([, value]) => value!.trim()).filter(
    (mark) => !FROM_POSITION.test(mark),
  );
  if (marks.length) return marks.every((mark) => mark === name);
  return new RegExp(`\\.\\s*Init\\s*\\([^;{}]*\\b${name}\\b`).test(code);
}

/** Whether it gets another value than that of its declaration. */
function changes(source: SourceView, name: string): boolean {
  if (source.input(name)) return false;
  const written = new RegExp(
    `(\\w\\s+)?\\b${name}\\s*(?:[-+*/%|&^]?=(?!=)|\\+\\+|--)|(?:\\+\\+|--)\\s*${name}\\b`,
    'g',
  );
  return Array.from(source.code.matchAll(written)).some(([, declared]) => !declared);
}

/** The name of the number that all orders of a source carry, so that its positions can be told from others. */
export function orderMagic(source: SourceView): string | undefined {
  // Ours mark every order with it.
  if (isULVRGeneratedCode(source.text) && source.uses('MagicNumber')) return 'MagicNumber';
  return [magicOf(source) ?? [], others(source)]
    .flat()
    .find((name) => isOnAllOrders(source, name) && !changes(source, name));
}
