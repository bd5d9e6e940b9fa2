import type { ConditionRecord } from '../records';

/** What a new condition row says. */
export const NEW_CONDITION: ConditionRecord = {
  timeframe: 'M5',
  indicator: 'MACD',
  component: 'Histogram',
  operator: '>',
  compareType: 'value',
  compareValue: '0',
  compareComponent: '',
  compareTimeframe: '',
  logic: 'AND',
  row: '1',
};
