import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type Bar, checkSource, runExpert } from '../../../../tools/mql5_check';
import type { CustomIndicatorSlot } from '../../../strategy/records';
import { sourceWith } from '../../testing';

const slot = (values: Partial<CustomIndicatorSlot>): CustomIndicatorSlot => ({
  name: 'MyTrend',
  label: 'My Trend',
  tf: 'PERIOD_M5',
  bufIdx: 0,
  buf2Idx: 1,
  shift: 1,
  totalBufs: 1,
  buyCond: 'none',
  buyLevel: 0,
  sellCond: 'none',
  sellLevel: 0,
  role: 'entry_and_exit',
  params: [],
  ...values,
});

/** Bars without a body, so that the first buffer is the price and the second one the middle of two prices. */
const PRICES = [100, 102, 104, 103, 103, 99, 97, 101, 106, 100];
const KINDS: [kind: string, bars: number[]][] = [
  ['above_level', [2, 3, 4, 8]],
  ['below_level', [0, 5, 6, 7, 9]],
  ['above_zero', [0, 1, 2, 3, 4, 5, 6, 7, 8, 9]],
  ['below_zero', []],
  ['cross_above_level', [2, 8]],
  ['cross_below_level', [5, 9]],
  ['cross_above_zero', []],
  ['cross_below_zero', []],
  ['buf_above_buf', [1, 2, 7, 8]],
  ['buf_below_buf', [3, 5, 6, 9]],
  ['buf_cross_above_buf', [1, 7]],
  ['buf_cross_below_buf', [3, 5, 9]],
  ['rising', [1, 2, 7, 8]],
  ['falling', [3, 5, 6, 9]],
];

test('each condition of a slot holds on exactly its bars', async () => {
  const slots = KINDS.map(([buyCond]) => slot({ buyCond, buyLevel: 102 }));
  // A buffer that is empty on the newest bars
  slots.push(slot({ buyCond: 'above_zero', bufIdx: 4 }));
  const signals = slots.map((_, index) => `ci${index + 1}_buySignal`);
  const source = sourceWith({ dir: 'BUY', ciSlots: slots })
    .replace(/iCustom\(TradeSymbol, (\w+), .*\);/g, 'iIchimoku(TradeSymbol, $1, 1, 2, 3);')
    .replace(/if\(.*\/\/ Custom indicator gate/, `Print("= ", ${signals.join(', " ", ')}); return;`);
  const quiet = Array.from({ length: 60 }, () => 100);
  const events = await runExpert(source, {
    bars: [...quiet, ...PRICES, 100].map((price): Bar => [price, price, price, price]),
    settings: { symbol: 'XAUUSD', warmup: 61 },
  });
  const bars = events.map(({ text }) => String(text)).filter((text) => text.startsWith('= '));
  assert.deepEqual(
    slots.map(({ buyCond }, index) => [
      buyCond,
      bars.flatMap((text, bar) => (text.slice(2).split(' ')[index] === 'true' ? [bar] : [])),
    ]),
    [...KINDS, ['above_zero', []]],
  );
});

test('names and values of every kind become valid inputs and arguments', async () => {
  const params = [
    { name: 'Period', type: 'int', value: '14' },
    { name: 'Period', type: 'int', value: 'MODE_SMA' },
    { name: 'Name', type: 'string', value: '"a \\ "b""' },
    { name: 'My level %', type: 'double', value: '1e-3' },
    { name: 'param', type: 'ENUM_APPLIED_PRICE', value: 'PRICE_OPEN' },
    { name: 'param', type: 'ENUM_APPLIED_PRICE', value: '2' },
    { name: 'On', type: 'bool', value: 'TRUE' },
    { name: 'Colour', type: 'int', value: 'clrRed' },
    { name: 'Mixed', type: 'int', value: "C'1,2,3'" },
    { name: 'From', type: 'int', value: "D'2024.01.01 12:00'" },
    { name: 'Line', type: 'int', value: 'STYLE_DOT' },
    { name: 'Old', type: 'int', value: 'Lime' },
    { name: 'Where', type: 'int', value: 'ANCHOR_LEFT_LOWER' },
    { name: 'Frame', type: 'int', value: 'BORDER_STYLE_SOLID' },
    { name: 'Part', type: 'int', value: '0.5' },
    { name: 'Off', type: 'bool', value: '0' },
    { name: 'Alerts', type: 'bool', value: '1' },
    { name: 'Other', type: 'string', value: 'NULL' },
  ];
  const source = sourceWith({
    ciSlots: [
      slot({ name: 'Folder\\Trend "x"', label: 'RSI (14) – fast', params, bufIdx: 3, buyCond: 'rising' }),
      slot({ role: 'exit_only', buyCond: 'rising' }),
    ],
  });
  assert.deepEqual(await checkSource(source), []);
  assert.deepEqual(source.match(/^input .* CI1_.*?;/gm), [
    String.raw`input string CI1_Name = "Folder\\Trend \"x\"";`,
    'input int CI1_Period = 14;',
    'input int CI1_Period_2 = MODE_SMA;',
    String.raw`input string CI1_Name_2 = "a \\ \"b\"";`,
    'input double CI1_My_level_ = 0.001;',
    'input ENUM_APPLIED_PRICE CI1_param = PRICE_OPEN;',
    'input int CI1_param_2 = 2;',
    'input bool CI1_On = true;',
    'input color CI1_Colour = clrRed;',
    `input color CI1_Mixed = C'1,2,3';`,
    `input datetime CI1_From = D'2024.01.01 12:00';`,
    'input int CI1_Line = STYLE_DOT;',
    'input color CI1_Old = clrLime;',
    'input int CI1_Where = ANCHOR_LEFT_LOWER;',
    'input int CI1_Frame = STYLE_SOLID;',
    'input double CI1_Part = 0.5;',
    'input bool CI1_Off = false;',
    'input bool CI1_Alerts = true;',
    'input string CI1_Other = "";',
  ]);
  assert.match(source, /, 14, MODE_SMA, "a \\\\ \\"b\\"", 0.001, PRICE_OPEN, 2, true, clrRed, C'1,2,3', D'/);
  assert.match(source, /'RSI 14 {2}fast' loaded/);
  assert.match(source, /if\(!\(ci1_buySignal\)\) return;/);

  for (const [type, value] of [
    ['int', 'MY_MODE'],
    ['bool', 'yes'],
  ] as const) {
    const ciSlots = [slot({ params: [{ name: 'Mode', type, value }] })];
    assert.throws(
      () => sourceWith({ ciSlots }),
      new RegExp(`"My Trend", parameter "Mode" is "${value}", which is neither`),
    );
  }
});
