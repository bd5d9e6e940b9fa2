import assert from 'node:assert/strict';
import { test } from 'node:test';
import { atOnce } from '../../base/give_way';
import { interpret } from '../read/interpret';
import { deal, sampleGrid } from '../testing/sample_report';
import { trades } from '../testing/sample_trades';
import { deepestFall, lossOfEquity } from './deepest_fall';

/** Results and payments in their order; a payment is a text such as "+1000". */
type Step = number | string;

/** The fall of an account with a single position, which is closed in parts: one for each result. */
function fallOf(steps: Step[], held?: number): string {
  let balance = 0;
  const row = (type: string, dir: string, lots: number, amount: number) => {
    balance += amount;
    return deal('2024.01.02 10:00:00', type, dir, String(lots), '2000', '0', '0', String(amount), String(balance));
  };
  const [first, ...others] = steps;
  const results = steps.filter((step) => typeof step === 'number').length;
  const deals = [
    row('balance', '', 0, Number(first)),
    row('buy', 'in', results, 0),
    ...others.map((step) => (typeof step === 'number' ? row('sell', 'out', 1, step) : row('balance', '', 0, +step))),
  ];
  const open = ['2024.01.02 11:00:00', '8', 'XAUUSD', 'buy', '0.10', '2000', '', '', '1990', '0', String(held), ''];
  const rows = held === undefined ? deals : [...deals, open, open.map((cell, at) => (at > 8 ? cell : ''))];
  const { trades: list, summary } = atOnce(interpret(sampleGrid({ deals: rows })));
  const { percent, of } = deepestFall(list, summary);
  return `${Math.round(percent)}% of the ${of}`;
}

const CASES: [name: string, steps: Step[], percent: number][] = [
  ['nothing was paid meanwhile', ['+1000', 1000, -500, 100], 25],
  ['paid in again after a loss', ['+1000', -900, '+1000', 2000], 90],
  ['gains that were paid out', ['+1000', 9000, '-9000', -800, 5000], 80],
  ['a payment is no loss', ['+1000', 100, '-1000', 10], 0],
  ['a payment makes no loss larger', ['+1000', -300, '-500', -20], 37],
  ['all was lost, down to nothing', ['+1000', 500, -1500, '+1000', 500], 100],
  ['a gap took more than all', ['+1000', -1200, -50, '+1250', 500], 100],
];
for (const [name, steps, percent] of CASES)
  test(`how far a balance fell: ${name}`, () => assert.equal(fallOf(steps), `${percent}% of the balance`));

test('a table without balances tells the fall from the deposit', () =>
  assert.equal(deepestFall(trades([{ pnl: 1000 }, { pnl: -500 }]), { deposit: 1000 }).percent, 25));

test('an account that trades a bonus alone has no balance to fall', () =>
  assert.equal(fallOf(['+0', 5, -10, 20]), '0% of the balance'));

const HELD: [name: string, steps: Step[], held: number, told: string][] = [
  ['more than half', ['+1000', 500, -30], -1029, '71% of the equity'],
  ['a little', ['+1000', 500, -30], -100, '2% of the balance'],
  ['a gain', ['+1000', 500, -30], 900, '2% of the balance'],
  ['half together with what was lost before', ['+1000', -400], -240, '64% of the equity'],
  ['little of what was paid in after the last trade', ['+1000', 10, '+10000'], -600, '0% of the balance'],
];
for (const [name, steps, held, told] of HELD)
  test(`losses that an account still holds: ${name}`, () => assert.equal(fallOf(steps, held), told));

test('the largest loss in money holds what closed trades had lost before', () => {
  const list = trades([{ pnl: 500 }, { pnl: -400 }]);
  assert.equal(lossOfEquity(list, { _stillOpen: { positions: 1, result: -240 } }), 640);
  assert.equal(lossOfEquity(list, { max_dd_eq: '1 008.50 (50.10%)' }), 1008.5);
});
