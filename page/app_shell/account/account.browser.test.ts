import assert from 'node:assert/strict';
import { test } from 'node:test';
import { reopenPage } from '../../../tools/testing/browser';

const TOKEN = 'token-of-twenty-signs-and-more';

/** A host that keeps the session as the real one does; `works` tells whether the system can encrypt. */
const host = (works: boolean) => `window.qvSession = {
  load: async () => JSON.parse(sessionStorage.getItem('kept')),
  save: async (session) => ${works} && (sessionStorage.setItem('kept', JSON.stringify(session)), true),
  clear: async () => sessionStorage.removeItem('kept'),
};`;

const startingNew = { qv_quicktour_seen_v1: '1' };

test('terms, profile and sign-in come once and last; signing out removes the session', async () => {
  const page = await reopenPage({ storage: startingNew, before: host(true) });
  const session = () => page.evaluate(() => window.ULVR?.session);
  await page.keyboard.press('Escape');
  assert.equal(await page.evaluate(() => window.__activeWs), undefined);
  await page.keyboard.press('Tab');
  assert.equal(await page.evaluate(() => Boolean(document.activeElement?.closest('#ulvr-eula-overlay'))), true);
  await page.click('text=Accept and continue >> visible=true');

  const wrong = { name: '', customer: 'a"|b', token: 'short' };
  for (const [field, text] of Object.entries(wrong)) await page.fill(`#profile-${field}`, text);
  await page.click('text=Save >> visible=true');
  for (const field of Object.keys(wrong)) assert.notEqual(await page.textContent(`#profile-${field}-error`), '', field);
  assert.deepEqual([await session(), await page.evaluate(() => window.__activeWs)], [undefined, undefined]);

  for (const [field, text] of Object.entries({ name: 'Ann <b>', customer: 'C-1', token: TOKEN }))
    await page.fill(`#profile-${field}`, text);
  await page.keyboard.press('Enter');
  await page.waitForFunction(() => window.__activeWs === 'home');
  await page.reload();
  await page.waitForFunction(() => window.__activeWs === 'home' && window.ULVR?.session);
  assert.deepEqual(await session(), { customerId: 'C-1', token: TOKEN });
  assert.equal(await page.textContent('#setProfileVal'), 'Ann <b> · ');
  assert.equal(await page.evaluate(() => JSON.stringify(localStorage).includes('token-of')), false);

  await page.evaluate(() => window.ULVR?.editProfile?.());
  await page.click('text=Sign out >> visible=true');
  await page.click('text=Cancel >> visible=true');
  await page.reload();
  await page.waitForFunction(() => window.__activeWs === 'home');
  assert.equal(await session(), undefined);
});

test('where the system cannot encrypt, the sign-in lasts as long as the page, and the dialog says so', async () => {
  const page = await reopenPage({ before: host(false) });
  await page.evaluate(() => window.ULVR?.editProfile?.());
  await page.fill('#profile-customer', 'C-1');
  await page.fill('#profile-token', TOKEN);
  await page.click('text=Save >> visible=true');
  assert.match((await page.textContent('#profile-notice'))!, /until you close the application/);
  await page.click('text=Save >> visible=true');
  assert.equal(await page.isVisible('#ulvr-eula-overlay'), false);
  await page.evaluate(() => window.ULVR?.editProfile?.());
  await page.fill('#profile-customer', '');
  await page.getByRole('button', { name: 'Save' }).click();
  assert.notEqual(await page.textContent('#profile-customer-error'), '', 'an emptied id does not pass as a sign-out');
  await page.keyboard.press('Escape');
  assert.equal(await page.isVisible('#ulvr-eula-overlay'), false);
  assert.equal(await page.evaluate(() => window.ULVR?.session?.customerId), 'C-1');
});
