import assert from 'node:assert/strict';
import { test } from 'node:test';
import { differences, firstFew, flat } from './settings';

test('only figures that both places have are compared, whichever way each writes them', () => {
  const used = flat({
    lot: '0.10',
    stop: 20,
    trail: true,
    rows: { on: 'false', bars: 3 },
    price: 'Close',
    own: 7,
    free: '',
  });
  const others = flat({ lot: 0.1, stop: '60', trail: 1, rows: { on: true, bars: '3.0' }, price: 1, free: 5 });
  assert.deepEqual(differences(used, others), [
    { name: 'stop', used: 20, other: '60' },
    { name: 'rows.on', used: 'false', other: true },
  ]);
});

test('a long list is cut', () => {
  assert.equal(firstFew(['a', 'b', 'c', 'd', 'e']), 'a, b, c, d, e');
  assert.equal(firstFew(['a', 'b', 'c', 'd', 'e', 'f', 'g']), 'a, b, c, d, e and 2 more');
});
