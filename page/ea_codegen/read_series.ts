import type { MqlIndicator } from './indicator_table';
import { fillTemplate, lines } from './mql';
import { periodOf, suffixOf } from './timeframes';

interface Depth {
  /** The function around it returns false while the history has fewer bars. */
  least: number;
  /** A young history may have fewer than these. */
  wanted: number;
}

/** The MQL5 that reads an indicator's newest bars into arrays whose names open with `into`, such as macd_h1_main. */
export function readSeries(row: MqlIndicator, timeframe: string, into: string, { least, wanted }: Depth): string {
  const handle = `${row.stem}_${suffixOf(timeframe)}_handle`;
  const copies = Object.entries(row.arrays).map(([array, buffer]) => {
    if (buffer === null) return '';
    // The lagging line is drawn Ich_Kijun bars back, so its newest value, the close of the forming bar, is found there.
    const [start, left] = array === 'chikou' ? ['Ich_Kijun', ' - Ich_Kijun'] : ['0', ''];
    const count = wanted > least ? `MathMin(${wanted}, BarsCalculated(${handle})${left})` : wanted;
    return `if(CopyBuffer(${handle}, ${buffer}, ${start}, ${count}, ${into}_${array}) < ${least}) return false;`;
  });
  const values = { name: into, least, wanted, period: periodOf(timeframe) };
  return lines(...copies, row.computed && fillTemplate(row.computed, values));
}
