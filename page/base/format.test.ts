import assert from 'node:assert/strict';
import { test } from 'node:test';
import { fmt, fmtHold, fmtK, parseDate, percentOf, ratioText } from './format';

const texts: [unknown, unknown][] = [
  [fmt(0.5), '0.50'],
  [fmt(-0.001), '0.00'],
  [fmt(999.6), '1,000'],
  [fmt(-12345.4), '-12,345'],
  [fmtK(999), '999'],
  [fmtK(1500), '2k'],
  [fmtHold(0), '0m'],
  [fmtHold(59.6), '60m'],
  [fmtHold(60), '1.0h'],
  [fmtHold(1440), '1.0d'],
  [percentOf(51, 80).toFixed(1), '63.8'],
  [ratioText(-0.001, 2), '0.00'],
  [ratioText(1.6 ** 365.25, 1), '3.6e+74'],
  [ratioText(Infinity, 2), '∞'],
  [parseDate('2024.03.05 14:07:00')?.toISOString(), '2024-03-05T14:07:00.000Z'],
  [parseDate('2024-03-05 14:07')?.toISOString(), '2024-03-05T14:07:00.000Z'],
  [parseDate('soon'), null],
];
test('figures and times as text', () => {
  assert.deepEqual(
    texts.map(([found]) => found),
    texts.map(([, expected]) => expected),
  );
});
