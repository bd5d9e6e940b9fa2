import assert from 'node:assert/strict';
import { test } from 'node:test';
import { atOnce } from '../../base/give_way';
import type { Deal } from './deals';
import { pairDeals } from './pairing';

const paired = (list: Deal[]) => atOnce(pairDeals(list));

/** "buy in 0.5 @100 0 go": type, direction, volume, price, profit, comment. "0-0.07" is a profit of 0 that cost 7 cents. */
function deals(...lines: string[]): Deal[] {
  return lines.map((line, at) => {
    const [type, dir, vol, price, money, comment = ''] = line.split(' ');
    const [, profit, costs] = /^(-?[\d.]+)(-[\d.]+)?$/.exec(money!)!;
    return {
      time: `2024.01.0${at + 1} 00:00:00`,
      type: type as Deal['type'],
      dir: dir as Deal['dir'],
      sym: 'XAUUSD',
      vol: Number(vol),
      price: Number(price!.slice(1)),
      order: String(at),
      costs: Number(costs ?? 0),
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
    const result = paired(deals(...lines));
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

/** The price at which a sell from 100 should have closed. Each exit closes half of it. */
const jumps: [name: string, exits: [price: number, comment: string][], due?: number][] = [
  ['past a stop in a test', [[110, 'sl 104.00']], 104],
  ['none past a target, which costs nothing', [[90, 'tp 96.00']]],
  ['none', [[104, 'sl 104.00']]],
  ['none that the comment tells', [[110, 'sl 20 pips']]],
  [
    'past a stop that was filled in parts',
    [
      [108, '[sl 104]'],
      [112, '[sl 104]'],
    ],
    104,
  ],
  [
    'none after a part that was closed at a larger loss',
    [
      [120, ''],
      [104, 'sl 104.00'],
    ],
  ],
];
for (const [name, exits, due] of jumps)
  test(`a jump of the price: ${name}`, () => {
    const vol = 1 / exits.length;
    const [entry, ...out] = deals('sell in 1 @100 0', ...exits.map(([price]) => `buy out ${vol} @${price} 0`));
    const [trade] = paired([entry!, ...out.map((deal, at) => ({ ...deal, comment: exits[at]![1] }))]).trades;
    assert.equal(trade!.due_price, due);
  });

/** Which entry each closed trade had, by its comment, and the price at which it ended. */
const stories: [string, string[], string[]][] = [
  [
    'the profit tells which position an exit closed',
    [
      ...['buy in 1 @100 0 a', 'buy in 1 @103 0 b', 'buy in 1 @108 0 c', 'sell in 1 @108 0 d'],
      ...['sell out 1 @110 2', 'buy out 1 @107 1', 'sell out 1 @110 7', 'sell out 1 @111 11'],
    ],
    ['c 110', 'd 107', 'b 110', 'a 111'],
  ],
  [
    'a position closed in parts keeps its rest',
    [
      ...['buy in 1 @100 0 a', 'buy in 1 @104 0 b', 'buy in 0.5 @104 0 c'],
      ...['sell out 0.5 @110 3', 'sell out 0.5 @112 4', 'sell out 1 @110 10', 'sell out 0.5 @106 1'],
    ],
    ['c 110', 'a 110', 'b 109'],
  ],
  [
    'an account in a third currency, whose exchange rate moves',
    [
      ...['buy in 1 @100 0 a', 'buy in 1 @120 0 b', 'buy in 1 @140 0 c', 'buy in 1 @150 0 d'],
      ...['sell out 1 @170 45.00', 'sell out 1 @160 17.82', 'sell out 1 @160 8.83', 'sell out 1 @160 52.41'],
    ],
    ['b 170', 'c 160', 'd 160', 'a 160'],
  ],
  [
    'an account in the first currency of the pair, which pays the profit at the price of the exit',
    [
      ...['sell in 1 @150 0 a', 'sell in 1 @140 0 b', 'sell in 1 @138 0 c'],
      ...['buy out 1 @100 38.00', 'buy out 1 @125 12.00', 'buy out 1 @80 87.50'],
    ],
    ['c 100', 'b 125', 'a 80'],
  ],
  [
    'the oldest goes first where several explain the profit, and where none does',
    [
      ...['buy in 1 @100 0 a', 'buy in 1 @100 0 b', 'buy in 1 @105 0 c', 'buy in 1 @109 0 d'],
      ...['sell out 1 @110 10', 'sell out 1 @110 1', 'sell out 1 @110 70', 'sell out 1 @110 5'],
    ],
    ['a 110', 'd 110', 'b 110', 'c 110'],
  ],
  [
    'a deal that turns a netted position closes it and opens the opposite one',
    ['buy in 1 @100 0 a', 'buy in 1 @102 0 b', 'sell in/out 3 @110 18 c', 'buy out 1 @105 5'],
    ['a 110', 'b 110', 'c 105'],
  ],
];
for (const [name, lines, expected] of stories)
  test(name, () => {
    const { trades, unmatched } = paired(deals(...lines));
    const found = trades.map(({ comment, exit_price }) => `${comment} ${exit_price}`);
    assert.deepEqual([found, unmatched], [expected, 0]);
  });

const shared: [string, string[], [pnl: number, price_pnl: number][]][] = [
  [
    'a position pays for its entry and for each of its exits',
    ['buy in 1 @100 0-7', 'sell out 0.3 @110 3-2.1', 'sell out 0.7 @110 7-4.9'],
    [[-4, 10]],
  ],
  [
    'what cannot be split evenly is still given out to the cent',
    ['buy in 1 @100 0', 'buy in 1 @100 0', 'buy in 1 @100 0', 'sell out 3 @110 10-0.05'],
    [
      [3.31, 3.33],
      [3.33, 3.34],
      [3.31, 3.33],
    ],
  ],
  [
    'half a cent goes to one of two neighbours, never to both',
    ['buy in 0.3 @100 0', 'buy in 0.3 @100 0', 'buy in 0.4 @100 0', 'sell out 1 @110 0-0.05'],
    [
      [-0.01, 0],
      [-0.02, 0],
      [-0.02, 0],
    ],
  ],
  [
    'a deal that turns a position is paid by both, by volume',
    ['buy in 1 @100 0-1', 'sell in/out 3 @110 10-3', 'buy out 2 @105 10-2'],
    [
      [8, 10],
      [6, 10],
    ],
  ],
];
for (const [name, lines, expected] of shared)
  test(name, () => {
    const { trades } = paired(deals(...lines));
    assert.deepEqual(
      trades.map(({ pnl, price_pnl }) => [pnl, price_pnl]),
      expected,
    );
  });
