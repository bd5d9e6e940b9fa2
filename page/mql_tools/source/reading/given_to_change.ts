import { mqlPattern } from '../../../strategy/mql_pattern';
import { argumentsAt } from './arguments';
import { definitions } from './definitions';
import type { Place, SourceView } from './view';

const CALL = mqlPattern(/\b([A-Za-z_]\w*)\s*(?=\()/g);

/** Taken by reference to be changed. What sends orders holds nothing that a source waits for. */
const CHANGED = mqlPattern(/^\s*(?!const\b|(?:CTrade|CPositionInfo|COrderInfo|MqlTrade\w+)\b)\w+\s*&/);

/**
 * What is given to functions that may change it: `GetSignal(signal)`, where they take an `int &signal`. Of several with one
 * name, nobody knows which one is called: `isSure` tells that each would change it.
 */
export function givenToChange(source: SourceView, { start, end }: Place): { name: string; isSure: boolean }[] {
  const { code } = source;
  return Array.from(code.slice(start, end).matchAll(CALL)).flatMap(({ 0: call, 1: called, index }) => {
    const taken = (definitions(source).get(called!) ?? []).map(({ bracket }) => argumentsAt(code, bracket));
    if (!taken.length) return [];
    return argumentsAt(code, start + index + call.length).flatMap((given, at) => {
      const changes = taken.filter((parameters) => CHANGED.test(parameters[at] ?? ''));
      return changes.length ? { name: given.trim(), isSure: changes.length === taken.length } : [];
    });
  });
}
