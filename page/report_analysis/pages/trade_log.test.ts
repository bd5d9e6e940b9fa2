import assert from 'node:assert/strict';
import { test } from 'node:test';
import { plain } from '../testing/plain';
import { results, trades } from '../testing/sample_trades';
import type { Trade } from '../types';
import { countLine, pageBar, tradeTable } from './trade_log';

const row = (trade: Partial<Trade>) => tradeTable(trades([trade])).text;

test('a row: the target or stop that closed the trade stands out', () => {
  const hit = row({ pnl: 5, tp: 2050.05, exit_price: 2050.02, sl: 2050, balance: 1005 });
  assert.match(hit, /tone-green">2050\.05<.*tone-grey">2050\.00<.*\+\$5<.*\$1,005</s);
  assert.match(row({ pnl: 5, tp: 2050.05, exit_price: 2049.9 }), /tone-grey">2050\.05<.*tone-grey">—</s);
  const pair = row({ pnl: -5, entry_price: 1.1, exit_price: 1.09803, sl: 1.098, move: -0.00197 });
  assert.match(pair, />1\.10000<.*>1\.09803<.*tone-red">1\.09800<.*>-0\.00197<.*-\$5</s);
  const eaten = row({ pnl: -1, price_pnl: 5, tp: 2050, exit_price: 2050 });
  assert.match(eaten, /tone-green">2050\.00<.*-\$1</s, 'costs do not move the price away from its target');
  assert.match(row({ pnl: 0 }), /tone-grey"><strong>\$0\.00</, 'neither won nor lost');
});

test('a row: partial exits, and comments that stay text', () => {
  const text = row({ comment: '<b>', partials: 3, exit_comments: 'tp+"sl"' });
  assert.match(text, />&lt;b&gt;<.*title="This trade was closed in 3 partial exits \(tp\+&quot;sl&quot;\)"[^>]*>×3</s);
});

test('count line and page bar', () => {
  assert.equal(countLine(results(10, -12.4, -10)), '3 trades — 33.3% WR — -$12');
  assert.equal(countLine([]), '0 trades — 0% WR — $0.00');
  assert.equal(plain(pageBar(0, 0, 0)).trim(), 'Page 1 of 1 · 0 trades');
  assert.equal(plain(pageBar(400, 8, 4)).trim(), '« ‹ 1 … 3 4 5 6 7 8 › » Page 5 of 8 · 400 trades');
  const disabled = (current: number) => pageBar(51, 2, current).text.match(/<button[^>]* disabled[^>]*>./g);
  assert.deepEqual(
    [0, 1].map((at) =>
      disabled(at)
        ?.map((found) => found.at(-1))
        .join(''),
    ),
    ['«‹', '›»'],
  );
});
