/**
 * Texts that the sources of this application carry. Earlier versions of the generator wrote the first three, the last
 * one heads the template of the Strategy Blueprint.
 */
const MARKS = [
  'RO Dadevezad - Candle Filters',
  'ULVR_WORKER_URL',
  'Brain_OnTick',
  'TradeSymbol',
  'QV_UnitSize',
  'QVX_BUILD_MAGIC',
  'Optimised EA — VA-Dedorora',
];

/** Whether a source was written by this application. Two marks tell: any author may use one of these names. */
export const isULVRGeneratedCode = (text: string): boolean =>
  text.length >= 50 && MARKS.filter((mark) => text.includes(mark)).length >= 2;
