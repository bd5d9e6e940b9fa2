/** Orders that wait for a position of the other side. */
import { endsOf } from '../reading/definitions';
import { behindBracket, statementAt } from '../reading/statements';
import type { SourceView } from '../reading/view';

/** What a variable is given, or what a function returns under its own name. */
export interface Value {
  name: string;
  expression: string;
}

type Side = 'BUY' | 'SELL';

const OTHER: Record<Side, Side> = { BUY: 'SELL', SELL: 'BUY' };
/** What a function that opens a side has in its name. */
const NAMED: Record<Side, string> = { BUY: '(?:Buy|BUY|Long)', SELL: '(?:Sell|SELL|Short)' };

const isType = (side: Side): string => `==\\s*(?:\\(\\s*\\w+\\s*\\)\\s*)?POSITION_TYPE_${side}\\b`;
const GIVES_SIDE = new RegExp(`${isType('BUY')}|${isType('SELL')}`);
const AS_SIGN = /\?\s*1\s*:\s*-\s*1\b/;

/** How a condition asks a variable or function for this side: `isLong`, or `side > 0`. */
function asks({ name, expression }: Value, side: Side): string | undefined {
  const isSame = expression.includes(`POSITION_TYPE_${side}`);
  const word = `\\b${name}\\b(?:\\s*\\(\\s*\\))?\\s*`;
  if (AS_SIGN.test(expression)) return word + (isSame ? '(?:>\\s*0|==\\s*1)\\b' : '(?:<\\s*0|==\\s*-\\s*1)\\b');
  return isSame && !expression.includes('?') ? `(?<!!\\s*)${word}(?![\\s=!<>(])` : undefined;
}

const IF = /\bif\s*(?=\()/g;
/** Behind it nothing is left to close. */
const CLOSES = /(?:^|[;{})])\s*(?:\w+\s*\.\s*)*\w*(?:close|exit|flat)\w*\s*\(/i;

/** `isOpener` says whether a function of the source sends orders. */
export function ordersToOtherSide(
  source: SourceView,
  values: readonly Value[],
  isOpener: (name: string) => boolean,
): number[] {
  const { code } = source;
  const sides = values.filter(({ expression }) => GIVES_SIDE.test(expression));
  const tests = (['BUY', 'SELL'] as const).map((side) => {
    const asked = sides.flatMap((value) => asks(value, side) ?? []);
    const type = `ORDER_TYPE_${OTHER[side]}\\b`;
    const named = NAMED[OTHER[side]];
    return {
      held: new RegExp([isType(side), ...asked].join('|')),
      order: new RegExp(
        `\\.\\s*type\\s*=\\s*${type}|\\.\\s*(?:Buy|Sell)(?<=${named})\\s*\\(|\\b(?:(?<given>\\w+)\\s*\\([^();]*${type}|(?<named>\\w*${named}\\w*)\\s*\\()`,
        'g',
      ),
    };
  });
  return Array.from(code.matchAll(IF)).flatMap(({ 0: word, index }) => {
    const bracket = index + word.length;
    const behind = behindBracket(code, bracket);
    const condition = code.slice(bracket, behind);
    return tests.flatMap(({ held, order }) => {
      if (!held.test(condition)) return [];
      const { start, end } = statementAt(code, behind);
      const led = code.slice(start, end);
      return Array.from(led.matchAll(order)).flatMap(({ groups, index: at }) => {
        if (CLOSES.test(led.slice(0, at))) return [];
        const name = groups!.given ?? groups!.named;
        if (name && isOpener(name)) return endsOf(source, name);
        return groups!.named ? [] : start + at;
      });
    });
  });
}
