import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { eventually } from '../../tools/testing/host';
import { loadReportOf, openSignedIn } from './testing/service';

const record = { ok: true, found: true, uid: 'u', mode: 'engine', engine: 'v7', created: 1_753_434_018 };
const DAY = new Date(record.created * 1000).toLocaleDateString('en-GB');

/** The row's value and its button, with why that one cannot be used. */
const rowOf = async (page: Page) => {
  const text = (await page.locator('#qvx-build-row > code').allTextContents())[0];
  const [button] = await page.locator('#qvx-build-row button').all();
  return [text, button && ((await button.isDisabled()) ? await button.getAttribute('title') : 'can be used')];
};

const CAN = 'can be used';
const REVOKED = 'This build has been revoked.';

test('the row tells what the service knows, and offers what can be improved', async () => {
  let answer: object | string | undefined;
  const page = await openSignedIn((_path, request) => {
    assert.equal(request.uid, 'x'.repeat(64));
    return answer;
  });
  for (const [given, text, button] of [
    [record, `Davoduzired Aderire (v7) · ${DAY}`, CAN],
    [{ ...record, engine: '', created: 0, has_config: true }, 'Davoduzired Aderire', CAN],
    [{ ...record, mode: 'custom', has_config: false }, `Custom Build · ${DAY} · config not stored`, /predates/],
    [{ ...record, revoked: 1, has_config: false }, /config not stored · REVOKED$/, REVOKED],
    [{ ok: true, found: false }, 'not available to this account', undefined],
    [{ ok: false, found: true }, undefined, undefined],
    ['<h1>Busy</h1>', undefined, undefined],
    [undefined, undefined, undefined],
  ] as const) {
    answer = given;
    await loadReportOf(page, 'x'.repeat(80));
    await page.waitForFunction(() => document.querySelector('#qvx-build-row code')?.textContent !== 'checking...');
    const row = await rowOf(page);
    [text, button].forEach((expected, at) => {
      if (expected instanceof RegExp) assert.match(row[at]!, expected);
      else assert.equal(row[at], expected);
    });
  }
  // A source that was pasted in place of the generated one
  answer = { ...record, mode: 'custom' };
  for (const [inputs, text, button] of [
    [{ InpStop: '900', TradeSymbol: 'XAUUSD' }, /source not from the forms$/, /^This Expert Advisor is not the one of/],
    [{ TradeSymbol: 'XAUUSD', HedgeLossAmount: '100' }, /^Custom Build · [\d/]+$/, /can be used/],
  ] as const) {
    await loadReportOf(page, 'x'.repeat(80), inputs);
    await page.waitForFunction(() => document.querySelector('#qvx-build-row code')?.textContent !== 'checking...');
    const row = await rowOf(page);
    assert.match(row[0]!, text);
    assert.match(row[1]!, button);
  }
  // In view although its card is closed
  answer = record;
  await loadReportOf(page, 'x'.repeat(80));
  await page.locator('#qvx-build-row button').waitFor();
});

test('the row belongs to the report on display, however late an answer comes', async () => {
  const waiting: Record<string, (answer: object) => void> = {};
  const page = await openSignedIn((_path, { uid }) => new Promise<object>((answer) => (waiting[uid] = answer)));
  const asked = (uid: string) => eventually(() => assert.ok(uid in waiting));
  await loadReportOf(page, 'slow');
  await asked('slow');
  assert.deepEqual(await rowOf(page), ['checking...', undefined]);
  await loadReportOf(page, 'quick');
  await asked('quick');
  waiting.quick!({ ...record, engine: 'quick' });
  await page.locator('#qvx-build-row >> text=quick').waitFor();
  waiting.slow!({ ...record, engine: 'slow' });
  delete waiting.slow;

  // The comparison brings the first report back.
  await page.evaluate(() => window.switchSlot(0));
  await asked('slow');
  assert.deepEqual(await rowOf(page), ['checking...', undefined]);
  waiting.slow!({ ok: true, found: false });
  await page.locator('#qvx-build-row >> text=not available').waitFor();
  await loadReportOf(page, '');
  assert.deepEqual(await rowOf(page), [undefined, undefined]);
});

test('the row is that of whoever signs in while a report is on display', async () => {
  const answers: Record<string, object> = { owner: record, other: { ok: true, found: false } };
  const asked: string[] = [];
  const page = await openSignedIn((_path, { session_token }) => {
    const [customer = ''] = session_token.split('-');
    asked.push(customer);
    return answers[customer];
  });
  await page.evaluate(() => window.accountSignOut());
  await loadReportOf(page, 'u');
  assert.deepEqual(await rowOf(page), [undefined, undefined]);
  const signIn = async (customer: string) => {
    await page.fill('#profile-customer', customer);
    await page.fill('#profile-token', `${customer}-with-a-token-of-his-own`);
    await page.keyboard.press('Enter');
  };
  const available = page.locator('#qvx-build-row button');
  await signIn('owner');
  await available.waitFor();
  for (const [customer, row] of [
    ['other', page.locator('#qvx-build-row >> text=not available')],
    ['owner', available],
    ['owner', available],
  ] as const) {
    await page.evaluate(() => window.accountSignOut());
    await signIn(customer);
    await row.waitFor();
  }
  // The same customer's row needs no second answer.
  assert.deepEqual(asked, ['owner', 'other', 'owner']);
});
