/** The trader's own MQL5, as far as it does something. */
export const withoutComments = (code: string): string => code.replace(/\/\/.*|\/\*[\s\S]*?\*\//g, '').trim();
export const hasCode = (...boxes: string[]): boolean => boxes.some((code) => withoutComments(code) !== '');

/** Whether code gives the order that it runs before another stop. */
export const setsStop = (code: string): boolean => /\bsl\s*[-+*/]?=(?!=)/.test(withoutComments(code));

/** As wide as a box shows it. */
const TAB = '   ';
/** With all that follows below, or in the same line. */
const EMPTY_SPACE = /(?:^|\n)(?:[^\S\n]*\n){5}([\s\S]*)|[^\S\n]{80}(.*)/g;

/** Whether code goes on behind so many empty lines or blanks that a box shows none of it. */
export const isOutOfSight = (code: string): boolean =>
  Array.from(code.replaceAll('\t', TAB).matchAll(EMPTY_SPACE)).some(([, below = '', right = '']) =>
    hasCode(below, right),
  );
