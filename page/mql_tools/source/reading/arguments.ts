import { behindBracket } from './statements';

/** A value as it stands in one argument or behind "=". */
export const VALUE = String.raw`(?:[^;,(){}]|\((?:[^()]|\((?:[^()]|\([^()]*\))*\))*\))*`;

/** Each argument of a call, from its bracket on. */
export function argumentsAt(code: string, bracket: number): string[] {
  const inside = code.slice(bracket + 1, behindBracket(code, bracket) - 1);
  return Array.from(inside.matchAll(new RegExp(VALUE, 'g')), ([value]) => value).filter((value) => value.trim());
}
