import type { ConditionRow } from '../records';

/** Candles that outlast many a trade. Few trades end within a shorter one. */
export const LONG = ['H1', 'H4', 'D1'] as const;
export const isLong = (timeframe: string): boolean => LONG.some((candle) => candle === timeframe);

const PRICES = ['Open', 'High', 'Low', 'Close', 'Upper', 'Lower', 'Middle'];

/**
 * Whether a condition finds an event, such as a hammer or a price that leaves its channel. A level that a price or an
 * indicator keeps is meant to last, and so is a rising average.
 */
export const isEvent = ({ indicator, component, compareType, advType }: ConditionRow): boolean =>
  advType
    ? advType !== 'delta'
    : ['Candle', 'Donchian'].includes(indicator) && !(PRICES.includes(component) && compareType === 'value');

/** Whether a condition finds an event that may be over at the next check, such as a hammer on M5. */
export const isBriefEvent = (row: ConditionRow): boolean => isEvent(row) && !isLong(row.timeframe);
