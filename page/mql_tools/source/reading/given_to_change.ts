import { argumentsAt } from './arguments';
import { definitions } from './definitions';
import { isOwn } from './own_variables';
import type { Place, SourceView } from './view';

const CALL = /\b([A-Za-z_]\w*)\s*(?=\()/g;

/** Taken by reference to be changed. What sends orders holds nothing that a source waits for. */
const CHANGED = /^\s*(?!const\b|(?:CTrade|CPositionInfo|COrderInfo|MqlTrade\w+)\b)\w+\s*&/;

/**
 * What is given to functions that may change it: `GetSignal(signal)`, where they take an `int &signal`. Not what the caller
 * has for itself.
 */
export function givenToChange(source: SourceView, { start, end }: Place): string[] {
  const { code } = source;
  return Array.from(code.slice(start, end).matchAll(CALL)).flatMap(({ 0: call, 1: name, index }) => {
    const [body] = definitions(source).get(name!) ?? [];
    if (!body) return [];
    const taken = argumentsAt(code, body.bracket);
    return argumentsAt(code, start + index + call.length)
      .filter((_, at) => CHANGED.test(taken[at] ?? ''))
      .map((given) => given.trim())
      .filter((given) => !isOwn(source, given, start + index));
  });
}
