import assert from 'node:assert/strict';
import { test } from 'node:test';
import { trades } from '../testing/sample_trades';
import { deepestFall } from './deepest_fall';

/** Results and payments in their order; a payment is a text such as "+1000". */
type Step = number | string;

function account(...steps: Step[]) {
  let balance = 0;
  return trades(
    steps.flatMap((step) => {
      balance += Number(step);
      return typeof step === 'number' ? { pnl: step, balance } : [];
    }),
  );
}

const CASES: [name: string, steps: Step[], deposit: number, percent: number][] = [
  ['nothing was paid meanwhile', ['+1000', 1000, -500, 100], 1000, 25],
  ['paid in again after a loss', ['+1000', -900, '+1000', 2000], 2000, 90],
  ['gains that were paid out', ['+1000', 9000, '-9000', -800, 5000], 1000, 80],
  ['a payment is no loss', ['+1000', 100, '-1000', 10], 1000, 0],
  ['all was lost, down to nothing', ['+1000', 500, -1500, '+1000', 500], 2000, 100],
];
for (const [name, steps, deposit, percent] of CASES)
  test(`how far a balance fell: ${name}`, () =>
    assert.equal(Math.round(deepestFall(account(...steps), { deposit }).percent), percent));

test('a table without balances tells the fall from the deposit', () =>
  assert.equal(deepestFall(trades([{ pnl: 1000 }, { pnl: -500 }]), { deposit: 1000 }).percent, 25));

test('losses that an account still holds count once they took half of it', () => {
  const fall = (result: number) => {
    const held = { deposit: 1000, _stillOpen: { positions: 3, result } };
    const { percent, of } = deepestFall(account('+1000', 500, -30), held);
    return `${Math.round(percent)}% of the ${of}`;
  };
  assert.deepEqual([-1029, -100, 900].map(fall), ['70% of the equity', '2% of the balance', '2% of the balance']);
});
