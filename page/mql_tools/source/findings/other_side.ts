/** Orders that wait for a position of the other side. */
import { endsOf } from '../reading/definitions';
import { behindBracket, statementAt } from '../reading/statements';
import type { Place, SourceView } from '../reading/view';
import { sharedWords } from './shared_variables';

/** What a variable is given in a function, or what that returns under its own name. */
export interface Value {
  name: string;
  expression: string;
  body: Place;
}

type Side = 'BUY' | 'SELL';

/** What an order against each side is called, and what functions that send one have in their names. */
const AGAINST = [
  { side: 'BUY', type: 'ORDER_TYPE_SELL\\b', method: 'Sell', named: '(?:Sell|SELL|Short)' },
  { side: 'SELL', type: 'ORDER_TYPE_BUY\\b', method: 'Buy', named: '(?:Buy|BUY|Long)' },
] as const;

const isType = (side: Side): string => `==\\s*(?:\\(\\s*\\w+\\s*\\)\\s*)?POSITION_TYPE_${side}\\b`;
const GIVES_SIDE = new RegExp(`${isType('BUY')}|${isType('SELL')}`);
const AS_SIGN = /\?\s*1\s*:\s*-\s*1\b/;

/** How a condition asks a variable or function for this side: `isLong`, or `side > 0`. */
function asks({ name, expression }: Value, side: Side): RegExp | undefined {
  const isSame = expression.includes(`POSITION_TYPE_${side}`);
  const word = `\\b${name}\\b(?:\\s*\\(\\s*\\))?\\s*`;
  if (AS_SIGN.test(expression))
    return new RegExp(word + (isSame ? '(?:>\\s*0|==\\s*1)\\b' : '(?:<\\s*0|==\\s*-\\s*1)\\b'));
  return isSame && !expression.includes('?') ? new RegExp(`(?<!!\\s*)${word}(?![\\s=!<>(])`) : undefined;
}

const IF = /\bif\s*(?=\()/g;
const CALLED = /\b([A-Za-z_]\w*)\s*\(/g;
/** What a function of another file does, only its name tells. */
const CLOSES = /(?:^|[;{})])\s*(?:\w+\s*\.\s*)*\w*(?:close|exit|flat)\w*\s*\(/i;

/** What a function of the source does, with all that it calls. */
export interface Deeds {
  opens(name: string): boolean;
  closes(name: string): boolean;
}

export function ordersToOtherSide(source: SourceView, values: readonly Value[], deeds: Deeds): number[] {
  const { code } = source;
  const shared = sharedWords(source);
  const sides = values.filter(({ expression }) => GIVES_SIDE.test(expression));
  const tests = AGAINST.map(({ side, type, method, named }) => ({
    held: new RegExp(isType(side)),
    asked: sides.flatMap((value) => {
      const how = asks(value, side);
      return how ? { ...value, how } : [];
    }),
    order: new RegExp(
      `\\.\\s*(?:type\\s*=\\s*${type}|${method}\\s*\\(|PositionOpen\\s*\\([^();]*${type})|\\b(?<name>\\w*${named}\\w*|\\w+(?=\\s*\\([^();]*${type}))\\s*\\(`,
      'g',
    ),
  }));
  // Another function may have a variable of the same name.
  const isSeen = ({ name, body }: Value, at: number) => shared.has(name) || (body.start < at && at < body.end);
  const closes = (piece: string) => Array.from(piece.matchAll(CALLED)).some(([, name]) => deeds.closes(name!));
  return Array.from(code.matchAll(IF)).flatMap(({ 0: word, index }) => {
    const bracket = index + word.length;
    const behind = behindBracket(code, bracket);
    const condition = code.slice(bracket, behind);
    return tests.flatMap(({ held, asked, order }) => {
      if (!held.test(condition) && !asked.some((value) => isSeen(value, index) && value.how.test(condition))) return [];
      const { start, end } = statementAt(code, behind);
      const led = code.slice(start, end);
      // Beside a close, an order is a new trade.
      if (closes(led)) return [];
      return Array.from(led.matchAll(order)).flatMap(({ groups, index: at }) => {
        if (CLOSES.test(led.slice(0, at))) return [];
        const name = groups!.name;
        if (!name) return start + at;
        return deeds.opens(name) ? endsOf(source, name) : [];
      });
    });
  });
}
