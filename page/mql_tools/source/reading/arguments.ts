import { behindBracket } from './statements';

/** In one argument or behind "=". */
export const VALUE = String.raw`(?:[^;,(){}]|\((?:[^()]|\((?:[^()]|\([^()]*\))*\))*\))*`;

/** Each part of a list: `a = F(1, 2), b` has two. */
export const partsOf = (list: string): string[] =>
  Array.from(list.matchAll(new RegExp(VALUE, 'g')), ([value]) => value).filter((value) => value.trim());

/** Each argument of a call, from its bracket on. */
export const argumentsAt = (code: string, bracket: number): string[] =>
  partsOf(code.slice(bracket + 1, behindBracket(code, bracket) - 1));
