const TEXT = '"(?:\\\\.|[^"\\\\])*"';
const PRINT = new RegExp(`\\b(?:Print(?:Format)?|QV_Diag)\\(((?:${TEXT}|[^";])*)\\);`, 'g');
/** `isBuy ? "BUY" : "SELL"` */
const CHOICE = new RegExp(`[^",]*\\?\\s*(${TEXT})\\s*:\\s*${TEXT}`, 'g');

/** What an MQL5 source prints, with 7 for each value that only the running program knows. */
export const printedLines = (source: string): string[] =>
  [...source.matchAll(PRINT)].map(([, said = '']) =>
    said
      .replace(CHOICE, '$1')
      .replace(new RegExp(`${TEXT}|[^"]+`, 'g'), (part) =>
        part.startsWith('"') ? part.slice(1, -1).replaceAll('\\"', '"') : /\w/.test(part) ? '7' : '',
      )
      .replace(/%[\d.]*(?:I64)?[dfsu]/g, '7')
      .trim(),
  );
