import assert from 'node:assert/strict';
import { test } from 'node:test';
import { html } from '../../base/html';
import { plain } from '../testing/plain';
import { trades } from '../testing/sample_trades';
import type { Snapshot, Summary, Trade } from '../types';
import { lossNotices, warningMark } from './warnings';

const stillOpen = (positions: number, result: number) => ({ net_profit: 100, _stillOpen: { positions, result } });

const CASES: [name: string, summary: Partial<Summary>, exits: string[], says: string][] = [
  ['a small loss beside the profit', stillOpen(1, -10), ['tp'], ''],
  ['open profits', stillOpen(1, 50), ['tp'], ''],
  [
    'a large open loss',
    stillOpen(2, -10.5),
    ['tp'],
    '⚠ 2 positions were still open, with a loss of $10.50. No figure of closed trades counts it.',
  ],
  ['a stop out', {}, ['tp', 'so 48.9%'], '⚠ The broker closed 1 of 2 trades by a stop out: too little money was left.'],
];
for (const [name, summary, exits, says] of CASES)
  test(`losses that good figures can hide: ${name}`, () => {
    const list = trades(exits.map((exit_comments): Partial<Trade> => ({ exit_comments })));
    assert.equal(plain(lossNotices({ trades: list, summary } as Snapshot)).trim(), says);
  });

test('a run among others is marked when half of its account was lost on the way', () => {
  const marked = (fall: string) =>
    html`${warningMark({ trades: trades([{}]), summary: { rel_dd_eq: `${fall}% (600.00)` }, settings: {} } as Snapshot)}`;
  assert.match(marked('50.00').text, /High risk: the equity fell by 50\.0% on the way\.".*⚠ 1 warning</s);
  assert.equal(marked('49.90').text, '');
});
