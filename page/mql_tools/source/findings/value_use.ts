/** What a source does with the value that a function returns. This tells much of a function that cannot be read. */
import { mqlPattern } from '../../../strategy/mql_pattern';
import { behindBracket } from '../reading/statements';

// In these patterns, "@" stands for the call. Closed brackets in front of it are blank.

/** The value is calculated with, compared or handed to a function. */
const GOES_ON = mqlPattern(
  new RegExp(
    [
      /(?:[-+*/%]|[<>]=?)\s*@/,
      /@[-+*/%]/,
      // `SendBuy() > 0`, `MoveStop() == false` and `Adjust() == TRADE_RETCODE_DONE` only ask whether it worked.
      /@(?:[<>](?!=)|[=!<>]=)(?!\s*(?:(?:0|-1|true|false)(?![\w.])|ERR_|TRADE_))/,
      // Macros in capitals may try a function again until it works: `RETRY(MoveStop())`.
      /\b(?!(?:if|while|for|return)\b)\w*[a-z]\w*\s*\([^()]*@/,
    ]
      .map(({ source }) => source)
      .join('|'),
  ),
);
/** The value is used in any way. A comma ends an assignment, as in `i = 0, Look();`. */
const IS_USED = /(?:\(|\breturn\b)[\s\S]*@|=[^,]*@|[&|!]\s*@/;
/** The variable that gets the value, behind its type if it is declared there. */
const ASSIGNED = mqlPattern(/(?:\b(?!(?:if|else|for|while|do)\b)(\w+)\s+)?\b(\w+)\s*(?:\[[^=]*\]\s*)?=(?!=)[^,]*@/);
/** Functions that trade return whether they did, a ticket or a number of trades, but hardly ever one of these types. */
const FIGURE = /^(?:double|float|string|datetime|color|ENUM_\w+)$/;

/** What a method is called on. */
const OWNERS = mqlPattern(/(?:\w*\s*(?:\.|::)\s*)+$/);

function withoutBrackets(code: string): string {
  const less = code.replace(/\([^()]*\)/g, ' ');
  return less === code ? code : withoutBrackets(less);
}

/**
 * How the value of a call is used: as a 'figure', such as in `Rsi(14) < 30`, or perhaps only to learn of its 'success',
 * such as in `if(!MoveStops()) return;`. Nothing when nobody uses it. `start` is the place of the function's name, and
 * `bracket` that of the bracket behind it.
 */
export function useOfValue(
  code: string,
  { start, bracket }: { start: number; bracket: number },
  typeOf: (variable: string) => string | undefined,
): 'figure' | 'success' | undefined {
  const statement = code
    .slice(Math.max(0, start - 500), start)
    .split(/[;{}]/)
    .at(-1)!;
  // A closing bracket that is left belongs to `for(...; ...; ...)`, whose beginning is cut off.
  const before = withoutBrackets(statement)
    .replace(/^[\s\S]*\)/, '')
    .replace(OWNERS, '');
  const behind = code.slice(bracket, bracket + 500);
  const next = behind.slice(behindBracket(behind, 0)).trimStart().slice(0, 9);
  const use = `${before}@${next}`;
  if (GOES_ON.test(use)) return 'figure';
  if (!IS_USED.test(use)) return undefined;
  const [, type, variable] = ASSIGNED.exec(use) ?? [];
  return variable && FIGURE.test(type ?? typeOf(variable) ?? '') ? 'figure' : 'success';
}
