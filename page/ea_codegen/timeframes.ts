import type { Timeframe } from '../custom_build/records';

/** As the source sorts them: as text. */
export const TIMEFRAMES: readonly Timeframe[] = ['D1', 'H1', 'H4', 'M1', 'M15', 'M30', 'M5'];

const isTimeframe = (label: string): label is Timeframe => TIMEFRAMES.includes(label as Timeframe);

/** In names of variables; an unknown label counts as M5. */
export const suffixOf = (label: string): string => (isTimeframe(label) ? label.toLowerCase() : 'm5');
/** In calls. */
export const periodOf = (label: string): string => `PERIOD_${isTimeframe(label) ? label : 'M5'}`;
