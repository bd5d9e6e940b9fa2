import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type Deal, pairDeals } from './deals';

/** "buy in 0.5 @100 +0 go": type, direction, volume, price, profit, comment. */
function deals(...lines: string[]): Deal[] {
  return lines.map((line, at) => {
    const [type, dir, vol, price, profit, comment = ''] = line.split(' ');
    return {
      time: `2024.01.0${at + 1} 00:00:00`,
      type: type!,
      dir: dir as Deal['dir'],
      sym: 'XAUUSD',
      vol: Number(vol),
      price: Number(price!.slice(1)),
      order: String(at),
      swap: 0,
      profit: Number(profit),
      balance: 1000 + at,
      comment,
    };
  });
}

const cases: [string, string[], { vol: number; exit: number; pnl: number; partials: number; by?: string }[], number][] =
  [
    [
      'a position closed in parts',
      ['buy in 1 @100 0', 'sell out 0.3 @110 3 tp', 'sell out 0.7 @120 14 sl'],
      [{ vol: 1, exit: 117, pnl: 17, partials: 2, by: 'tp+sl' }],
      0,
    ],
    [
      'two positions closed by one deal share its result',
      ['buy in 0.5 @100 0', 'buy in 0.5 @102 0', 'sell out 1 @110 9'],
      [
        { vol: 0.5, exit: 110, pnl: 4.5, partials: 1 },
        { vol: 0.5, exit: 110, pnl: 4.5, partials: 1 },
      ],
      0,
    ],
    [
      'a buy deal closes the sell, never the buy',
      ['buy in 1 @100 0', 'sell in 1 @100 0', 'buy out 1 @90 10'],
      [{ vol: 1, exit: 90, pnl: 10, partials: 1 }],
      0,
    ],
    [
      'three times 0.1 closes 0.3',
      ['buy in 0.3 @100 0', 'sell out 0.1 @101 1 tp', 'sell out 0.1 @101 1 tp', 'sell out 0.1 @101 1 tp'],
      [{ vol: 0.3, exit: 101, pnl: 3, partials: 3, by: 'tp' }],
      0,
    ],
    [
      'an exit larger than what is open: the rest is dropped and counted',
      ['buy in 0.6 @100 0', 'sell out 1 @110 10'],
      [{ vol: 0.6, exit: 110, pnl: 6, partials: 1 }],
      1,
    ],
    ['a position that stays open', ['buy in 1 @100 0'], [], 0],
  ];
for (const [name, lines, expected, unmatched] of cases)
  test(name, () => {
    const result = pairDeals(deals(...lines));
    const found = result.trades.map(({ vol, exit_price, pnl, partials, exit_comments }) => ({
      vol,
      exit: exit_price,
      pnl,
      partials,
      ...(exit_comments && { by: exit_comments }),
    }));
    assert.deepEqual(found, expected);
    assert.equal(result.unmatched, unmatched);
  });
