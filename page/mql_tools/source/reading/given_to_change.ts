import { argumentsAt } from './arguments';
import { definitions } from './definitions';
import type { Place, SourceView } from './view';

const CALL = /\b([A-Za-z_]\w*)\s*(?=\()/g;

/** Taken by reference to be changed. What sends orders holds nothing that a source waits for. */
const CHANGED = /^\s*(?!const\b|(?:CTrade|CPositionInfo|COrderInfo|MqlTrade\w+)\b)\w+\s*&/;

/** What is given to functions that may change it: `GetSignal(signal)`, where they take an `int &signal`. */
export function givenToChange(source: SourceView, { start, end }: Place): string[] {
  const { code } = source;
  return Array.from(code.slice(start, end).matchAll(CALL)).flatMap(({ 0: call, 1: name, index }) => {
    const [body] = definitions(source).get(name!) ?? [];
    const header = body && code.lastIndexOf(name!, body.start);
    if (!header) return [];
    const taken = argumentsAt(code, code.indexOf('(', header));
    return argumentsAt(code, start + index + call.length)
      .filter((_, at) => CHANGED.test(taken[at] ?? ''))
      .map((given) => given.trim());
  });
}
