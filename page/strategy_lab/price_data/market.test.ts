import assert from 'node:assert/strict';
import { test } from 'node:test';
import { packedFile, samplePrices } from '../../../tools/service/sample_prices';
import { marketOf } from './market';
import { marketNote, spreadChoices } from './market_note';
import { outlineOf } from './outline';

type Text = (price: number) => string;
const zeros = (digits: number) => (price: number) => price.toFixed(digits);
const dropped = (price: number) => String(Number(price.toFixed(5)));
/** In its first column, by turns. */
type Spreads = readonly (number | string)[];

/** An export of minutes whose prices go by steps of so many decimals. */
const exported = (price: number, steps = 2, text: Text = zeros(steps), spreads: Spreads = [21, 25, 30]) =>
  Array.from({ length: 100 }, (_, bar) => {
    const [low, high] = [3 * bar, 3 * bar + 1].map((count) => text(price + count / 10 ** steps));
    const clock = `01:${String(bar % 60).padStart(2, '0')}:00`;
    return ['2025.01.02', clock, low, high, low, high, 9, 0, spreads[bar % spreads.length]].join('\t');
  }).join('\n');

const GOLD = { symbol: 'XAUUSD', point: 0.01, tick_value_per_lot: 1 };
const markets: [file: string, price: number, steps: number, market: object][] = [
  ['XAUUSD_M1.csv', 2650, 2, GOLD],
  ['export_M5.csv', 2650, 2, GOLD],
  ['FTMO100k_M5.csv', 2650, 2, GOLD],
  ['LONDON2025.csv', 2650, 2, GOLD],
  ['JUN30.csv', 2650, 2, GOLD],
  ['mes precios.csv', 2650, 2, GOLD],
  ['gold in thousandths.csv', 2650, 3, { ...GOLD, quoted_point: 0.001 }],
  ['EURUSD.m_M5.csv', 1.08, 5, { symbol: 'EURUSD', point: 0.00001, tick_value_per_lot: 1 }],
  ['USD_JPY_H1.csv', 150, 3, { symbol: 'USDJPY', point: 0.001, tick_value_in_quote: 100 }],
  ['XAGUSD_H1.csv', 30, 3, { symbol: 'XAGUSD', point: 0.001, tick_value_per_lot: 5 }],
  ['Bitcoin M5.csv', 98_000, 2, { symbol: 'BTCUSD', point: 0.01, tick_value_per_lot: 0.01 }],
  ['[DJI30]_M5.csv', 39_000, 2, { symbol: 'US30', point: 0.01, tick_value_per_lot: 0.01 }],
];
for (const [name, price, steps, market] of markets)
  test(`what a point is worth in ${name}`, () => {
    const spreads = [1, 2, 3].map((count) => Math.round(count * price * 10 ** (steps - 4)) + 1);
    assert.deepEqual(marketOf({ name, text: exported(price, steps, undefined, spreads) }), market);
  });

const costs: [what: string, text: string, cost: number | 'asks'][] = [
  ['XAUUSD of a raw account', exported(2650, 2, undefined, [3]), 0.03],
  ['XAUUSD, hardly any spread', exported(2650, 2, undefined, [0, 0, 1]), 0.01],
  ['XAUUSD, spreads in tens', exported(2650, 2, undefined, [20, 30, 40]), 0.3],
  ['XAUUSD, three decimals', exported(2650, 3, undefined, [200]), 0.2],
  ['XAUUSD, three decimals, the last always 0', exported(2650, 2, zeros(3), [200]), 0.2],
  ['XAUUSD, a zero added', exported(2650, 2, zeros(3), [25]), 0.25],
  ['XAUUSD, zeros added', exported(2650, 2, zeros(6)), 0.25],
  ['XAUUSD, zeros dropped', exported(2650, 2, dropped, [50, 61, 70]), 0.61],
  ['XAUUSD from floating-point numbers', exported(2650 + 5e-13, 2, zeros(13)), 0.25],
  ['US30 from numbers of 32 bits', exported(39_000, 2, (price) => String(Math.fround(price)), [210, 250, 301]), 2.5],
  ['XAUUSD, a zero that could be either', exported(2650, 2, zeros(3), [80]), 'asks'],
  ['XAUUSD, spreads in price', exported(2650, 2, undefined, [0.25]), 0.25],
  ['XAUUSD, averages of points', exported(2650, 2, undefined, [23.4]), 0.234],
  ['XAGUSD, four decimals', exported(30, 4, undefined, [250]), 0.025],
  ['EURUSD in whole pips', exported(1.08, 4, zeros(5), [20]), 0.0002],
  ['EURUSD, spreads in price', exported(1.08, 5, undefined, [0.00012, 0.00014]), 0.00014],
  ['EURUSD, pips or averages of a raw account', exported(1.08, 5, undefined, [1.2]), 'asks'],
  ['US30, the last decimal always 0', exported(39_000, 1, zeros(2), [300]), 3],
  ['US30 in whole points', exported(39_000, 0, undefined, [2, 3, 4]), 3],
  ['US30 in whole points, a fixed spread', exported(39_000, 0, undefined, [5]), 5],
  ['BTCUSD, zeros dropped, spreads of its early years', exported(7000, 2, dropped, [2003, 2511, 3107]), 'asks'],
  ['BTCUSD, whole spreads in price', exported(98_000, 2, undefined, [35]), 'asks'],
];
for (const [what, text, cost] of costs)
  test(`what a spread costs: ${what}`, () => {
    const file = { name: `${what.slice(0, 6)}.csv`, text };
    const spread = outlineOf(file)!.writing!.spreads!.usual;
    if (cost === 'asks') assert.throws(() => marketOf(file), { fields: ['pyeSpreadCost'] });
    else {
      const { point, quoted_point = point, spread_unit = quoted_point } = marketOf(file);
      assert.equal(Number((spread * spread_unit).toPrecision(6)), cost);
    }
  });

test('the card says what a point is and what a spread costs, and lets the trader choose where the file does not tell', () => {
  const notes: [name: string, text: string, note: string, differs: boolean][] = [
    ['my prices.csv', exported(2650), 'One point is $0.01: the spread of 25 costs $0.25.', false],
    [
      'XAUUSD.csv',
      exported(2650, 3, undefined, [250]),
      'One point is $0.01. This file’s broker counts in $0.001: the spread of 250 costs $0.25.',
      false,
    ],
    [
      'with rounded prices.csv',
      exported(2650, 2, undefined, [183]),
      'One point is $0.01: the spread of 183 costs $1.83. Brokers usually charge $0.05 to $1.00.',
      true,
    ],
    [
      'USDJPY.csv',
      exported(150, 3, undefined, [12]),
      'One point is 0.001 JPY; a lot of USDJPY gains 100 JPY by it. The spread of 12 costs 1.2 pips.',
      false,
    ],
    [
      'US30.csv',
      exported(39_000, 2, undefined, ['']),
      'One point is $0.01; a lot of US30 gains $0.01 by it. The file has no spreads: the 20 points set under Costs are $0.20. Brokers usually charge $0.50 to $10.00.',
      true,
    ],
  ];
  for (const [name, text, note, differs] of notes)
    assert.deepEqual(marketNote({ name, text }, 20), { text: note, differs });

  const file = { name: 'XAUUSD.csv', text: exported(2650, 2, zeros(3), [80]) };
  assert.deepEqual(marketOf(file, false), { ...GOLD, quoted_point: 0.001 }, 'a spread that no run pays is no question');
  assert.match(
    marketNote(file, 20, false).text,
    /^One point is \$0\.01\. The 20 points set under Costs are \$0\.20\.$/,
  );
  assert.match(marketNote(file, 20).text, /What does this file’s spread of 80 cost\?/);
  const choices = [
    ['0.01', '80 = $0.80'],
    ['0.001', '80 = $0.08'],
  ];
  assert.deepEqual(spreadChoices(file), { costs: choices, taken: undefined });
  outlineOf(file)!.spreadUnit = 0.001;
  assert.deepEqual(marketOf(file), { ...GOLD, quoted_point: 0.001 });
  assert.deepEqual(spreadChoices(file), { costs: choices, taken: '0.001' });
});

test('a packed file of gold; where its name tells nothing, what stands inside', () => {
  const packed = (symbol: string) => marketOf({ name: 'MY.qvp', bytes: packedFile(samplePrices(9), { symbol }) });
  assert.deepEqual(packed('XAUUSD'), GOLD);
  assert.equal(packed('EURUSD').symbol, 'EURUSD');
});

for (const [name, price, why] of [
  ['EURGBP_M5.csv', 0.85, /what a lot of EURGBP is worth/],
  ['GOLDEUR_M5.csv', 2650, /what a lot of XAUEUR is worth/],
  ['ftse100 M5.csv', 2650, /its name says ftse100, /],
  ['GER40_M5.csv', 18_000, /what a lot of GER40 is worth/],
  ['PLTR_M5_202501020100_202512312300.csv', 300, /what a lot of PLTR is worth/],
  ['ES_M5.csv', 5900, /its name says ES, .* If these are gold prices, put XAUUSD into the name/],
  ['DAX_M5.csv', 19_900, /its name says DAX, /],
  ['XPTUSD_M5.csv', 2650, /its name says XPTUSD, /],
  ['US2000m_M5.csv', 2650, /its name says US2000m, /],
  ['VIX25_M5.csv', 2650, /its name says VIX25, /],
  ['prices.csv', 5900, /no gold prices, and its name tells no other symbol/],
  ['prices.csv', 1.08, /no gold prices, and its name tells no other symbol/],
  ['Volatility 75 Index_M5.csv', 4000, /its name says Index/],
  ['Tesla M5.csv', 350, /no gold prices, and its name tells no other symbol/],
] as const)
  test(`${name} is refused, since its money cannot be known`, () =>
    assert.throws(() => marketOf({ name, text: exported(price) }), { message: why, fields: ['pyeCsv'] }));
