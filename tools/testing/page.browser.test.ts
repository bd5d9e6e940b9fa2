import assert from 'node:assert/strict';
import { test } from 'node:test';
import { openPage } from './browser';

test('the page opens', async () => {
  const page = await openPage();
  assert.match(await page.title(), /^QV-Roruduzev/);
});
