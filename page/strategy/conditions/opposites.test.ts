import assert from 'node:assert/strict';
import { test } from 'node:test';
import { changeForSell } from './opposites';

const CASES: [condition: string, change?: string][] = [
  ['Donchian, Upper, >, previous', '“Lower” in place of “Upper”'],
  ['Candle, Low, <, previous', '“High” in place of “Low”'],
  ['Aroon, Up, >=, value', '“Down >=” in place of “Up <=”'],
  ['ADX, ADX, >, value', '“ADX >” in place of “ADX <”'],
  ['ATR, Value, <, previous', '“ATR <” in place of “ATR >”'],
  ['Candle, Hammer, ==, value', '“Shooting Star” in place of “Hammer”'],
  ['Candle, Hammer, >, value', '“Shooting Star >” in place of “Hammer <”'],
  ['Candle, Inside Bar, ==, value'],
  ['ADX, +DI, >, component'],
  ['RSI, Value, >, value'],
  ['MACD, Histogram, >, value'],
];
for (const [condition, change] of CASES)
  test(`${condition}: ${change ?? 'turned round by its operator'}`, () => {
    const [indicator = '', component = '', operator = '', compareType = ''] = condition.split(', ');
    assert.equal(changeForSell({ indicator, component, operator, compareType }), change);
  });
