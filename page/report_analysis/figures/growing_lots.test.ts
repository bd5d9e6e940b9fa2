import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type Growth, growingLots } from './growing_lots';

/** Trades as "entry-exit side lots", in minutes. */
const read = (text: string) =>
  text.split(', ').map((trade) => {
    const [, entry, exit, dir, vol] = /(\d+)-(\d+) (\w+) (.*)/.exec(trade)!;
    const time = (minute: string) => `2024.01.01 00:${minute.padStart(2, '0')}:00`;
    return { entry_time: time(entry!), exit_time: time(exit!), dir: dir!, vol: Number(vol) };
  });
/** Three times the same, one after the other. */
const thrice = (text: string) =>
  [0, 20, 40].map((at) => text.replace(/\d+(?=[- ])/g, (minute) => String(Number(minute) + at))).join(', ');

const CASES: [name: string, trades: string, growth?: Growth][] = [
  ['a grid that multiplies its last lots', thrice('1-9 buy 0.1, 2-9 buy 0.15, 3-9 buy 0.23'), 'grid'],
  [
    'the same with rounded lots',
    thrice('1-9 buy 0.01, 2-9 buy 0.01, 3-9 buy 0.02, 4-9 buy 0.02, 5-9 buy 0.03'),
    'grid',
  ],
  ['a grid on each side', thrice('1-9 buy 0.1, 2-9 sell 0.1, 3-9 buy 0.2, 4-9 sell 0.2, 5-9 buy 0.4'), 'grid'],
  ['sides that cover each other', thrice('1-9 buy 0.1, 2-9 sell 0.2, 3-9 buy 0.4'), 'cover'],
  ['a grid with fixed lots', thrice('1-9 buy 0.1, 2-9 buy 0.1, 3-9 buy 0.1')],
  ['lots that follow the balance', '1-5 buy 0.1, 2-7 buy 0.1, 6-9 buy 0.2, 8-12 buy 0.3, 10-15 buy 0.4, 13-18 buy 0.5'],
  ['lots that follow the stop', thrice('1-9 buy 0.1, 2-9 buy 0.3, 3-9 buy 0.5, 4-9 buy 0.2, 5-9 buy 0.1')],
  ['more lots after each loss, one trade at a time', thrice('1-2 buy 0.1, 3-4 buy 0.2, 5-6 buy 0.4')],
  ['two trades for two targets', thrice('1-5 buy 0.1, 1-9 buy 0.2')],
];
for (const [name, list, growth] of CASES)
  test(`lots that grow from one open trade to the next: ${name}`, () =>
    assert.equal(growingLots(read(list).toReversed()), growth));
