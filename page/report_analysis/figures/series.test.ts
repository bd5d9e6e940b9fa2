import assert from 'node:assert/strict';
import { test } from 'node:test';
import { results, trades } from '../testing/sample_trades';
import { balanceShares, closingOrder, compounds, percentile, rank, replay, startBalance } from './series';

test('closing order: by exit time, then entry time; one unreadable time keeps the list', () => {
  const list = trades([
    { exit_time: '2024.01.05 10:00:00' },
    { exit_time: '', entry_time: '2024.01.03 10:00:00' },
    { exit_time: '2024.01.04 10:00:00' },
    { exit_time: '2024.01.04 10:00:00' },
  ]);
  const order = closingOrder(list);
  assert.deepEqual(
    order.list.map(({ n }) => n),
    [2, 3, 4, 1],
  );
  assert.equal(order.ms![0], Date.UTC(2024, 0, 3, 10));
  list[2]!.exit_time = 'soon';
  assert.deepEqual(closingOrder(list), { list, ms: null });
  assert.deepEqual(closingOrder([]), { list: [], ms: null });
});

test('the balance at the start: stated, else worked out, else unknown', () => {
  const list = trades([{ pnl: -50, balance: 950 }]);
  assert.deepEqual([startBalance(list, 5000), startBalance(list, 0), startBalance([], undefined)], [5000, 1000, 0]);
});

test('shares of the balance before each trade', () => {
  assert.deepEqual(balanceShares([100, -110, 99], 1000), [0.1, -0.1, 0.1]);
  assert.equal(balanceShares([-1000, 5], 1000), null);
  assert.equal(balanceShares([1], 0), null);
});

test('lots that grow with the balance compound; fixed lots and too few trades do not', () => {
  const growing = trades(Array.from({ length: 20 }, (_, at) => ({ pnl: 50, vol: 0.1 + at * 0.01 })));
  assert.equal(compounds(growing, 1000), true);
  assert.equal(compounds(growing.slice(1), 1000), false);
  assert.equal(compounds(growing, 100_000), false, 'the balance hardly grew');
  assert.equal(compounds(results(...Array(20).fill(50)), 1000), false);
});

/** Their lots while stops grow from 10 to 50: by the balance, the stop, the number of the trade and that of losses in a row. */
const SIZES: [
  name: string,
  lots: (balance: number, stop: number, at: number, lost: number) => number,
  grew: boolean,
][] = [
  ['2% of the balance at risk', (balance, stop) => (0.02 * balance) / stop, true],
  ['the same amount at risk', (_, stop) => 200 / stop, false],
  ['more lots at some hours', (_balance, _stop, at) => (at % 4 ? 10 : 16), false],
  ['twice the lots after a loss', (_balance, _stop, _at, lost) => 5 * 2 ** lost, false],
];
for (const [name, lotsOf, grew] of SIZES)
  test(`whether sizes grew with the balance on a market that grows wilder: ${name}`, () => {
    for (const showsStops of [true, false]) {
      let [balance, lost] = [10_000, 0];
      const list = Array.from({ length: 60 }, (_, at) => {
        const stop = 10 + (at * 40) / 60;
        const vol = lotsOf(balance, stop, at, lost);
        const move = at % 5 < 3 ? -stop : 2 * stop;
        const pnl = vol * move;
        lost = move < 0 ? lost + 1 : 0;
        balance += pnl;
        return { vol, pnl, entry_price: 2000, exit_price: 2000 + move, sl: showsStops ? 2000 - stop : 0 };
      });
      assert.equal(compounds(trades(list), 10_000), grew);
    }
  });

test('replay in money: drawdown from the running peak', () => {
  const path: number[] = [];
  const figures = { net: 4, maxDD: 12, fall: 0, wr: 40, pf: 16 / 12, n: 5 };
  assert.deepEqual(replay([10, -4, -8, 0, 6], 0, path), figures);
  assert.deepEqual(path, [10, 6, -2, -2, 4]);
  assert.equal(replay([1]).pf, 99);
  assert.deepEqual(replay([]), { net: 0, maxDD: 0, fall: 0, wr: 0, pf: 0, n: 0 });
  // 12 of 40, not the larger amount of 20 of 200; and more than all is all.
  assert.equal(replay([10, -12, 162, -20], 0, undefined, 30).fall, 30);
  assert.equal(replay([10, -70, 500], 0, undefined, 30).fall, 100);
});

test('replay of balance shares: percent of the peak, and ruin ends it', () => {
  const path: number[] = [];
  assert.deepEqual(replay([0.5, -0.5, 1, 1], 100, path), { net: 200, maxDD: 50, fall: 50, wr: 75, pf: 275 / 75, n: 4 });
  assert.deepEqual(path, [50, -25, 50, 200]);
  const ruined: number[] = [];
  assert.deepEqual(replay([0.5, -1, 1, 1], 100, ruined), {
    net: -100,
    maxDD: 100,
    fall: 100,
    wr: 25,
    pf: 50 / 150,
    n: 4,
  });
  assert.deepEqual(ruined, [50, -100]);
});

test('percentiles are elements, never values between two', () => {
  const thousand = Array.from({ length: 1000 }, (_, at) => at);
  assert.deepEqual(
    [0.05, 0.5, 0.95, 0, 1].map((share) => percentile(thousand, share)),
    [49, 499, 949, 0, 999],
  );
  assert.equal(percentile([1, 2], 0.5), 1);
  assert.equal(percentile([], 0.5), 0);
  assert.deepEqual([rank([1, 2, 2, 3], 2), rank([1, 2, 2, 3], 0), rank([], 1)], [0.75, 0, 0]);
});
