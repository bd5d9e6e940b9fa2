/** The trader's own MQL5, as far as it does something. */
export const withoutComments = (code: string): string => code.replace(/\/\/.*|\/\*[\s\S]*?\*\//g, '').trim();
export const hasCode = (...boxes: string[]): boolean => boxes.some((code) => withoutComments(code) !== '');
