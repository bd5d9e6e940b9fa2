import { decimals } from '../../report_analysis/trade';

/** Most symbols are traded in hundredths of a lot; a volume with more decimals belongs to one with finer steps. */
export const lotDecimals = (lots: number): number => Math.min(4, Math.max(2, decimals(lots)));
