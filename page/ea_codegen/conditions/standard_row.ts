import type { ConditionRow } from '../../strategy/records';
import { number } from '../mql';
import { periodOf } from '../timeframes';
import { candleCall } from './candle_reads';
import { type CompiledRow, comparison } from './compiled_row';
import { arrayName, type SeriesRead } from './series';

/** Something that has a value on each bar. */
interface Value {
  at(shift: number): string;
  words: string;
  indicator?: string;
  timeframe?: string;
  /** Bars that it looks further back than its row. */
  back: number;
}

function component(indicator: string, name: string, timeframe: string): Value {
  const words = `${name} (${timeframe})`;
  if (indicator === 'Candle') {
    const call = candleCall(name);
    if (!call) throw new Error(`a candle has no "${name}"`);
    return { at: (shift) => call(periodOf(timeframe), shift), words, back: 0 };
  }
  const array = arrayName(indicator, name, timeframe);
  if (!array) throw new Error(`the indicator "${indicator}" is unknown`);
  return { at: (shift) => `${array}[${shift}]`, words, indicator, timeframe, back: 0 };
}

function barsBack(text: string): number {
  const bars = Number(text);
  if (!Number.isInteger(bars) || bars < 1) throw new Error('"Bars Back" needs a whole number from 1');
  return bars;
}

function fixed(text: string): Value {
  if (text.trim() === '' || !Number.isFinite(Number(text))) throw new Error('"Value" needs a number');
  const value = number(text);
  return { at: () => value, words: value, back: 0 };
}

const OPERANDS: Record<string, (row: ConditionRow, left: Value) => Value> = {
  value: (row) => fixed(row.compareValue),
  previous: (row, left) => {
    const back = barsBack(row.compareValue);
    return { ...left, at: (shift) => left.at(shift + back), words: `${back} bar${back > 1 ? 's' : ''} earlier`, back };
  },
  component: (row) => component(row.indicator, row.compareComponent, row.timeframe),
  timeframe: (row) => component(row.indicator, row.component, row.compareTimeframe),
};

const CROSSES: Record<string, { now: string; before: string }> = {
  crosses_above: { now: '>', before: '<=' },
  crosses_below: { now: '<', before: '>=' },
};

/** Compares the last closed bar; a cross also needs the bar before it on the other side. */
export function standardRow(row: ConditionRow): CompiledRow {
  const left = component(row.indicator, row.component, row.timeframe);
  const operand = OPERANDS[row.compareType];
  if (!operand) throw new Error(`the comparison "${row.compareType}" is unknown`);
  const right = operand(row, left);

  const compare = (operator: string, shift: number) => `(${left.at(shift)} ${operator} ${right.at(shift)})`;
  const cross = CROSSES[row.operator];
  const reads = [left, right].flatMap(({ indicator, timeframe, back }): SeriesRead[] =>
    indicator && timeframe ? [{ indicator, timeframe, index: back + (cross ? 2 : 1) }] : [],
  );
  return {
    code: cross ? `(${compare(cross.now, 1)} && ${compare(cross.before, 2)})` : compare(comparison(row.operator), 1),
    words: `${row.indicator} ${left.words} ${row.operator.replace('_', ' ')} ${right.words}`,
    reads,
    candles: row.indicator === 'Candle',
  };
}
