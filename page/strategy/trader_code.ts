/** The trader's own MQL5, as far as it does something. */
export const withoutComments = (code: string): string => code.replace(/\/\/.*|\/\*[\s\S]*?\*\//g, '').trim();
export const hasCode = (...boxes: string[]): boolean => boxes.some((code) => withoutComments(code) !== '');

/** Whether code goes on behind so many empty lines or blanks that a box shows none of it. */
export const isOutOfSight = (code: string): boolean =>
  code
    .split(/(?:^|\n)(?:[^\S\n]*\n){5}|[^\S\n]{80}/)
    .slice(1)
    .some((rest) => hasCode(rest));
