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
  ['Candle, Lower Wick, >, component, Body', '“Upper Wick > Body” in place of “Lower Wick < Body”'],
  ['Candle, Body, >, component, Upper Wick', '“Body > Lower Wick” in place of “Body < Upper Wick”'],
  ['Candle, Close, >, component, Open'],
  ['Candle, Close, >=, component, High', '“Low” in place of “High”'],
  ['Candle, Low, ==, component, Open', '“High” in place of “Low”'],
  ['Donchian, Upper, >, component, Lower', '“Lower < Upper” in place of “Upper < Lower”'],
  ['Candle, Inside Bar, ==, component, Is Bullish', '“Is Bearish” in place of “Is Bullish”'],
  ['ADX, +DI, >, component, -DI'],
  ['RSI, Value, >, value'],
  ['MACD, Histogram, >, value'],
];
for (const [condition, change] of CASES)
  test(`${condition}: ${change ?? 'turned round by its operator'}`, () => {
    const [indicator = '', component = '', operator = '', , compareComponent = ''] = condition.split(', ');
    assert.equal(changeForSell({ indicator, component, operator, compareComponent }), change);
  });
