import assert from 'node:assert/strict';
import { test } from 'node:test';
import { packedFile, samplePrices } from '../../../tools/service/sample_prices';
import { marketOf } from './market';

const text = (...prices: string[]) =>
  prices
    .map((price, day) => `2025.01.0${day + 2}\t01:00:00\t${price}\t${price}\t${price}\t${price}\t9\t0\t20\n`)
    .join('');

const GOLD = { symbol: 'XAUUSD', point: 0.01, tick_value_per_lot: 1 };
const cases: [file: string, prices: string[], market: object][] = [
  ['XAUUSD_M5.csv', ['2650.1', '2651', '2651.25'], GOLD],
  ['my prices.csv', ['2650.1', '2651'], GOLD],
  ['gold_M5.csv', ['2650.125', '2651', '2650'], { symbol: 'XAUUSD', point: 0.001, tick_value_per_lot: 0.1 }],
  ['EURUSD.m_M5.csv', ['1.08', '1.08215', '1.08'], { symbol: 'EURUSD', point: 0.00001, tick_value_per_lot: 1 }],
  ['USDJPY60.csv', ['150.1', '150.123', '150.2'], { symbol: 'USDJPY', point: 0.001, tick_value_in_quote: 100 }],
  ['XAGUSD_H1.csv', ['30.125', '30.1', '30'], { symbol: 'XAGUSD', point: 0.001, tick_value_per_lot: 5 }],
  ['US30.cash_M1.csv', ['39000.5', '39001.25', '39000'], { symbol: 'US30', point: 0.01, tick_value_per_lot: 0.01 }],
];
for (const [name, prices, market] of cases)
  test(`what a point is worth in ${name}`, () =>
    assert.deepEqual(marketOf({ name, text: `<DATE>\t<TIME>\n${text(...prices)}` }), market));

test('a packed file of gold', () =>
  assert.deepEqual(marketOf({ name: 'XAUUSD_M1.qvp', bytes: packedFile(samplePrices(9)) }), GOLD));

for (const [name, price, why] of [
  ['EURGBP_M5.csv', '0.85123', /what a lot of EURGBP is worth/],
  ['GER40_M5.csv', '18000.5', /what a lot of GER40 is worth/],
  ['PLTR_M5_202501020100_202512312300.csv', '300.5', /what a lot of PLTR is worth/],
  ['prices.csv', '1.08215', /no gold prices, and its name tells no other symbol/],
] as const)
  test(`${name} is refused, since its money cannot be known`, () =>
    assert.throws(() => marketOf({ name, text: text(price, price, price) }), { message: why, fields: ['pyeCsv'] }));
