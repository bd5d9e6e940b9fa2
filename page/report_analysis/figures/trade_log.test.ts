import assert from 'node:assert/strict';
import { test } from 'node:test';
import { atOnce } from '../../base/give_way';
import { readCsv } from '../read/csv';
import { results, trades } from '../testing/sample_trades';
import { filterTrades, pageWindow, tradesCsv } from './trade_log';

test('filters', () => {
  const list = trades([
    { pnl: -500, hour: 0, dow: 'Sun' },
    { pnl: 1000, hour: 0, dow: 'Mon', dir: 'sell' },
    { pnl: 0, hour: 3, dow: 'Mon' },
  ]);
  const passing = (type: string, hour = '', dow = '') => filterTrades(list, { type, hour, dow }).map(({ n }) => n);
  assert.deepEqual(passing('all'), [1, 2, 3]);
  assert.deepEqual(passing('win'), [2]);
  assert.deepEqual(passing('loss'), [1]);
  assert.deepEqual(passing('large_loss'), [1]);
  assert.deepEqual(passing('large_win'), [2]);
  assert.deepEqual(passing('sell'), [2]);
  assert.deepEqual(passing('all', '0'), [1, 2]);
  assert.deepEqual(passing('buy', '3', 'Mon'), [3]);
});

test('the page bar never shows more than seven numbers', () => {
  assert.deepEqual(pageWindow(8, 4), [0, 'gap', 2, 3, 4, 5, 6, 7]);
  assert.deepEqual(pageWindow(155, 0), [0, 1, 2, 'gap', 154]);
  assert.deepEqual(pageWindow(155, 154), [0, 'gap', 152, 153, 154]);
  assert.deepEqual(pageWindow(2, 0), [0, 1]);
});

test('the exported file has one row for each trade, and no text in it is a formula', () => {
  const hostile = ['=HYPERLINK("http://x")', '+1', '-1', '@a', '\tb', 'a,b', 'x,=1+1', 'two\nlines', '"quoted"'];
  const csv = tradesCsv(
    trades(hostile.map((comment) => ({ comment, pnl: -1.5, partials: 3, exit_comments: 'tp+sl' }))),
  );
  const [head, ...rows] = atOnce(readCsv(csv));
  assert.equal(rows.length, hostile.length);
  const signals = rows.map((row) => row[head!.indexOf('Signal')]);
  assert.deepEqual(signals, [
    `'=HYPERLINK("http://x")`,
    "'+1",
    "'-1",
    "'@a",
    "'\tb",
    'a;b',
    "x;'=1+1",
    'two\nlines',
    '"quoted"',
  ]);
  assert.deepEqual(rows[0]!.slice(-2), ['3', 'tp+sl']);
  assert.equal(rows[0]![head!.indexOf('P&L')], '-1.5');
  assert.match(
    tradesCsv(results(1)),
    /^N,Entry Time,.*\n1,2024\.01\.01 00:00:00,.*,buy,0\.1,2000,2001,0,0,0,59,1,0,,1,\n$/,
  );
});
