import assert from 'node:assert/strict';
import { test } from 'node:test';
import { packedFile, samplePrices } from '../../../tools/service/sample_prices';
import { marketNote, marketOf } from './market';

interface Writing {
  /** Decimals of the broker, and in the file. */
  decimals?: number;
  written?: number;
  spread?: (bar: number) => number;
}

/** An export of minutes. Each last decimal comes as often as any other. */
const exported = (
  price: number,
  { decimals = 2, written = decimals, spread = (bar) => 21 + (bar % 7) }: Writing = {},
) =>
  Array.from({ length: 100 }, (_, bar) => {
    const [low, high] = [3 * bar, 3 * bar + 1].map((steps) => (price + steps / 10 ** decimals).toFixed(written));
    const clock = `01:${String(bar % 60).padStart(2, '0')}:00`;
    return ['2025.01.02', clock, low, high, low, high, 9, 0, spread(bar)].join('\t');
  }).join('\n');
const inTens = (bar: number) => 10 * (21 + (bar % 7));

const GOLD = { symbol: 'XAUUSD', point: 0.01, tick_value_per_lot: 1 };
const EURO = { symbol: 'EURUSD', point: 0.00001, tick_value_per_lot: 1 };
const DOW = { symbol: 'US30', point: 0.01, tick_value_per_lot: 0.01 };
const cases: [file: string, price: number, writing: Writing, market: object][] = [
  ['XAUUSD_M1.csv', 2650, {}, GOLD],
  ['XAUUSD with zeros.csv', 2650, { written: 6 }, GOLD],
  ['XAUUSD from floating-point numbers.csv', 2650 + 5e-13, { written: 13 }, GOLD],
  ['my prices.csv', 2650, {}, GOLD],
  ['gold in thousandths.csv', 2650, { decimals: 3 }, { ...GOLD, quoted_point: 0.001 }],
  [
    'gold in thousandths, the last always 0.csv',
    2650,
    { written: 3, spread: inTens },
    { ...GOLD, quoted_point: 0.001 },
  ],
  ['gold at a fixed spread.csv', 2650, { spread: () => 20 }, GOLD],
  ['EURUSD.m_M5.csv', 1.08, { decimals: 5 }, EURO],
  ['EURUSD with four decimals.csv', 1.08, { decimals: 4 }, { ...EURO, quoted_point: 0.0001 }],
  ['USDJPY60.csv', 150, { decimals: 3 }, { symbol: 'USDJPY', point: 0.001, tick_value_in_quote: 100 }],
  ['XAGUSD_H1.csv', 30, { decimals: 3 }, { symbol: 'XAGUSD', point: 0.001, tick_value_per_lot: 5 }],
  ['BTCUSD_M1.csv', 98_000, {}, { symbol: 'BTCUSD', point: 0.01, tick_value_per_lot: 0.01 }],
  ['US30.cash_M1.csv', 39_000, {}, DOW],
  ['US30 in tenths.csv', 39_000, { decimals: 1 }, { ...DOW, quoted_point: 0.1 }],
  ['US30 in steps of ten points.csv', 39_000, { decimals: 1, written: 2, spread: inTens }, DOW],
];
for (const [name, price, writing, market] of cases)
  test(`what a point is worth in ${name}`, () =>
    assert.deepEqual(marketOf({ name, text: exported(price, writing) }), market));

test('the card says what a point is, and warns of a file that is not as its symbol usually is', () => {
  const notes = (['my prices.csv', 'EURUSD.csv', 'USDJPY.csv'] as const).map((name, at) =>
    marketNote({ name, text: exported([2650, 1.08, 150][at]!, { decimals: 3 + 2 * (at % 2) }) }),
  );
  assert.deepEqual(notes, [
    {
      text: 'One point is $0.01. This file’s broker counts in $0.001: its spreads are converted.',
      differs: true,
    },
    { text: 'One point is $0.00001; a lot of EURUSD gains $1 by it.', differs: false },
    { text: 'One point is 0.001 JPY; a lot of USDJPY gains 100 JPY by it.', differs: false },
  ]);
});

test('a packed file of gold; where its name tells nothing, what stands inside', () => {
  const packed = (symbol: string) => marketOf({ name: 'prices.qvp', bytes: packedFile(samplePrices(9), { symbol }) });
  assert.deepEqual(packed('XAUUSD'), GOLD);
  assert.equal(packed('EURUSD').symbol, 'EURUSD');
});

for (const [name, price, why] of [
  ['EURGBP_M5.csv', 0.85, /what a lot of EURGBP is worth/],
  ['GER40_M5.csv', 18_000, /what a lot of GER40 is worth/],
  ['PLTR_M5_202501020100_202512312300.csv', 300, /what a lot of PLTR is worth/],
  ['prices.csv', 1.08, /no gold prices, and its name tells no other symbol/],
] as const)
  test(`${name} is refused, since its money cannot be known`, () =>
    assert.throws(() => marketOf({ name, text: exported(price) }), { message: why, fields: ['pyeCsv'] }));
