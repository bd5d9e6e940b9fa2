import assert from 'node:assert/strict';
import { test } from 'node:test';
import { extractPercent } from './grid';

test('the percentage of a report text', () => {
  const texts = ['41 031.91 (24.90%)', '12.5%', '7', 'n/a'];
  assert.deepEqual(texts.map(extractPercent), [24.9, 12.5, 7, 0]);
});
