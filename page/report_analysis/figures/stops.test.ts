import assert from 'node:assert/strict';
import { test } from 'node:test';
import { trades } from '../testing/sample_trades';
import { isStopOut } from '../trade';
import type { Trade } from '../types';
import { exitOf, moveBins, moveFigures } from './stops';

const moved = (...list: [move: number, pnl: number][]) => trades(list.map(([move, pnl]) => ({ move, pnl })));

test('reward to risk is compared as the numbers that are shown', () => {
  const four = (win: number, loss: number) =>
    moveFigures(moved(...Array(4).fill([win, 1]), ...Array(6).fill([-loss, -1])));
  const { actual, needed, viable, winRate } = four(1.5, 1);
  assert.deepEqual([actual, needed, viable, winRate], ['1.50', '1.50', true, 40]);
  assert.equal(four(1.49, 1).viable, false);
  assert.equal(moveFigures(moved([20, 1], ...Array(9).fill([-2, -1]))).viable, true, '10.00 is more than 9.00');
  for (const list of [moved([1, 1], [0, -1]), []])
    assert.deepEqual([moveFigures(list).actual, moveFigures(list).viable], [null, false]);
  assert.equal(moveFigures(moved([1, 1])).viable, true, 'without a loss');
});

test('moves fall into some 30 bins of a round width, with one edge at 0, wins and losses apart', () => {
  const shown = (...list: [move: number, pnl: number][]) => {
    const bins = moveBins(moved(...list));
    return [
      bins.length,
      bins.flatMap(({ label, wins, losses }) => (wins + losses ? `${label} ${wins}:${losses}` : [])),
    ];
  };
  assert.deepEqual(shown([-65.2, -9], [-0.4, 3], [-2.5, -1], [0, -1], [52.6, 9]), [
    25,
    ['-70 0:1', '-5 1:1', '+0 0:1', '+50 1:0'],
  ]);
  assert.deepEqual(shown([0.0012, 1], [-0.0003, -1]), [26, ['-0.0003 0:1', '+0.0012 1:0']]);
  assert.deepEqual(shown([0, 0]), [1, ['+0 0:1']]);
  assert.deepEqual(shown(), [0, []]);
});

const exits: [name: string, trade: Partial<Trade>, exit: string][] = [
  ["the exit's comment counts before the entry's", { comment: 'tp grid', exit_comments: 'sl 1998.0' }, 'stop'],
  ['target before stop', { exit_comments: 'tp+sl' }, 'target'],
  ['a buy within 0.1 % of its target', { tp: 2000, exit_price: 1998.5 }, 'target'],
  ['a sell at its target with a stop nearby', { dir: 'sell', tp: 2000, exit_price: 2000, sl: 2004 }, 'stop'],
  ['a sell at its target', { dir: 'sell', tp: 2000, exit_price: 2000, sl: 2010 }, 'signal'],
  ['words that hold neither', { comment: 'Stop' }, 'signal'],
  ['words that hold one by chance', { comment: 'slow' }, 'stop'],
  ['near on gold is far on a currency pair', { entry_price: 1.1, exit_price: 1.1, sl: 1.098 }, 'signal'],
  ['and on a yen pair', { entry_price: 150, exit_price: 150.2, sl: 149.5 }, 'signal'],
  ['near on a currency pair', { entry_price: 1.1, exit_price: 1.0982, sl: 1.098 }, 'stop'],
];
for (const [name, trade, exit] of exits) test(`exit: ${name}`, () => assert.equal(exitOf(trades([trade])[0]!), exit));

const stopOuts = [
  'so 19.38% ',
  'so 0.00%',
  'so: 48,9%',
  '[so 48.9%/25.1/51.3]',
  '[so -1 204,50%/-25',
  'tp 2010.00+so 12.5%',
];
const others = ['', 'so 2', 'SO-1', 'solo 5%', 'also 3%', 'sl 1995.00', 'end of test', 'close so 5'];
for (const comment of [...stopOuts, 'Stop Out', ...others])
  test(`whether the broker closed a trade: "${comment}"`, () =>
    assert.equal(isStopOut({ exit_comments: comment }), !others.includes(comment)));
