import assert from 'node:assert/strict';
import { test } from 'node:test';
import { outline, packedFile, samplePrices, textExport } from '../../../tools/service/sample_prices';
import type { FieldFault } from '../fault';
import { offeredFiles, preferredFile, timeframeInName } from './file_names';
import { outlineOf } from './outline';
import { packedBars, readPackedHeader, tickCoverage } from './packed_header';
import { inFileWords } from './timeframe';

const listed = (...names: string[]) => offeredFiles(names.map((name) => ({ name, bytes: 1 }))).map(({ name }) => name);

test('the folder offers gold, packed files in place of their text, and the newest prices first', () => {
  const packed = 'XAUUSD_M1_202601020100_202609302359.qvp';
  const text = 'XAUUSD_M1_202601020100_202605052359.csv';
  const tagged = 'XAUUSD_M1_202601020100_202610302259_DUKAS26C.qvp';
  assert.deepEqual(listed('EURUSD_M1_202601020100_202609302359.qvp', 'xauusd.csv', text, packed, tagged), [
    tagged,
    packed,
    'xauusd.csv',
  ]);
  assert.deepEqual(listed(text), [text]);
});

test('each way of running has its preferred file', () => {
  const names = ['XAUUSD_M5_2025.csv', 'XAUUSD_M1_2026_K32.qvp', 'XAUUSD_M1_202601_1_v21.qvp', 'XAUUSD_M1_2026.csv'];
  assert.equal(preferredFile(names, 'v4'), names[2]);
  assert.equal(preferredFile(names, 'v5'), names[1]);
  assert.equal(preferredFile(names.slice(3), 'v4'), names[3]);
  assert.equal(preferredFile(names.slice(3), 'custom'), undefined);
});

for (const [name, timeframe] of [
  ['XAUUSD_M15_2025.csv', 'M15'],
  ['gold-h1.csv', 'H1'],
  ['XAUUSD PERIOD_M5.txt', 'M5'],
  ['USDJPY60_comma-form.csv', undefined],
  ['XAUUSDM1.csv', undefined],
])
  test(`timeframe in the name ${name}`, () => assert.equal(timeframeInName(name!), timeframe));

test('the head of a packed file tells its days and its ticks; a damaged file tells nothing', () => {
  const bars = samplePrices(1000);
  const file = packedFile(bars);
  const header = readPackedHeader(file)!;
  assert.deepEqual(
    [header.n, header.t0, header.tLast, header.tf, header.symbol],
    [1000, bars[0]!.time, bars.at(-1)!.time, 'M1', 'XAUUSD'],
  );
  assert.deepEqual(
    packedBars(file),
    bars.map((bar) => ({ time: bar.time, prices: outline(bar) })),
  );
  const ticks = 64 + 1000 * (4 + 16 + 4 + 2);
  file.writeUInt16LE(65535, ticks);
  assert.deepEqual(tickCoverage(file), { enriched: 999, n: 1000, pct: 99.9, version: 2 });
  // The lazy kind begins with a head of its own.
  const lazy = Buffer.concat([file.subarray(0, ticks), Buffer.alloc(10), file.subarray(ticks)]);
  lazy.writeUInt16LE(3, 4);
  lazy.writeUInt16LE(9, 6);
  assert.deepEqual(tickCoverage(lazy), { enriched: 999, n: 1000, pct: 99.9, version: 3 });
  assert.equal(tickCoverage(file.subarray(0, ticks + 100)), undefined);
  for (const damaged of [file.subarray(0, 63), file.subarray(0, 3000), Buffer.alloc(500)])
    assert.equal(readPackedHeader(damaged), undefined);
});

test('a text is judged alike in whatever order it has its bars', () => {
  const minutes = samplePrices(20_000);
  const [all, later, earlier] = [
    textExport(minutes),
    textExport(minutes.slice(9000)),
    textExport(minutes.slice(0, 9000)),
  ];
  const outline = (text: string) => outlineOf({ name: 'XAUUSD.csv', text });
  for (const text of [all, later + earlier, textExport(minutes.toReversed())]) {
    const { first, last, distance } = outline(text)!;
    assert.deepEqual([first, last, distance], [minutes[0]!.time, minutes.at(-1)!.time, 60]);
  }
  // Decimal commas between commas: each price falls apart into two.
  assert.equal(outline(all.replaceAll(/[.\t]/g, ',')), undefined);
});

for (const [refusal, words] of [
  ['cannot resample H1 -> M5', 'The strategy needs M5 bars or shorter ones, and gold.csv holds H1 bars.'],
  ['The price file is cut off.', 'gold.csv is cut off.'],
])
  test(`of a price file the engine says: ${refusal}`, () => {
    const { message, fields } = inFileWords(new Error(refusal), { name: 'gold.csv', text: '' }) as FieldFault;
    assert.deepEqual([message, fields], [words, ['pyeCsv']]);
  });
