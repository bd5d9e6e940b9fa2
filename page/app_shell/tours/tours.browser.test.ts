import assert from 'node:assert/strict';
import { test } from 'node:test';
import { openPage, reopenPage, SETTLED } from '../../../tools/testing/browser';
import { fileAddress } from './overlay';

test('a path becomes an address that nothing cuts off', () => {
  assert.equal(fileAddress('C:\\Users\\Jo Ü\\a#1?.mp4'), 'file:///C:/Users/Jo%20%C3%9C/a%231%3F.mp4');
  assert.equal(fileAddress('/home/x%20y/a.mp4'), 'file:///home/x%2520y/a.mp4');
});

test('the tour follows the section, and only the latest request draws', async () => {
  const page = await reopenPage({
    before: `window.asked = {};
      window.qvTours = { ensure: (id) => new Promise((answer, fail) => { asked[id] = { answer, fail }; }) };`,
  });
  const shown = (part = 'video') => page.locator(`.tour-${part}`).innerText();
  for (const [action, title] of [
    ['0', /^QV-Roruduzev — Quick Tour/],
    [`setMode('it'); go('settings')`, /^Which engine/],
    [`setMode('custom'); go('home')`, /^Roruduzev — Custom Build/],
    [`go('analyser')`, /^The Analyser/],
    [`showPage('anl-page-lab')`, /^The Strategy Lab/],
  ] as const) {
    await page.evaluate(`${action}; openSectionTour()`);
    assert.match((await shown()) || (await shown('picker')), title, action);
    await page.evaluate(() => window.tourClose());
  }

  const answer = (id: string, reply: string) => page.evaluate(`asked['${id}'].answer(${reply}); 0`);
  await page.click('#tbTourBtn');
  await page.evaluate(() => {
    window.go('generator');
    window.openSectionTour();
  });
  await answer('strategy-lab', `{ ok: true, path: '/late.mp4' }`);
  assert.match(await shown(), /Custom Build\s+Fetching the narrated walkthrough — a one-time download of about 3.5 MB/);
  await answer('custom-build', `{ ok: false, error: '<b>'.repeat(100) }`);
  assert.match(await shown(), /Couldn’t fetch the walkthrough\s+(<b>){60}\s+It will download next time/);

  await page.evaluate(() => {
    window.tourClose();
    window.setMode('it');
    window.openSectionTour();
  });
  await page.keyboard.press('Enter');
  assert.match(await shown(), /Engine v3/, 'the picker has the focus');
  await page.keyboard.press('Enter');
  await page.click('.tour-picker >> text=Engine v7');
  await answer('intelligent-trading-v7', `{ ok: true, path: '/a b.mp4' }`);
  assert.equal(await page.getAttribute('.tour video', 'src'), 'file:///a%20b.mp4');
  await page.click('text=‹ Engines >> visible=true');
  await page.click('.tour-picker >> text=Engine v3');
  await page.keyboard.press('Escape');
  await answer('intelligent-trading-v3', `{ ok: true, path: '/late.mp4' }`);
  assert.deepEqual(
    await page.evaluate(() => [document.querySelectorAll('video').length, localStorage.qv_quicktour_seen_v1]),
    [0, '1'],
  );
});

test('the welcome tour opens by itself once, after terms and profile', async () => {
  const { qv_quicktour_seen_v1: _, ...settled } = SETTLED;
  const page = await openPage({ storage: { ...settled, qv_terms_accepted_v1: '' } });
  await page.clock.install();
  await page.reload();
  await page.clock.runFor(10_000);
  assert.equal(await page.locator('#qvTour').count(), 0);
  await page.click('text=Accept and continue >> visible=true');
  await page.waitForSelector('#qvTour');
  assert.match(
    await page.locator('.tour-video').innerText(),
    /Quick Tour\s+The narrated walkthrough plays in the QV-Roruduzev desktop app\./,
  );
  await page.click('text=✕ Close >> visible=true');
  await page.reload();
  await page.clock.runFor(10_000);
  assert.equal(await page.locator('#qvTour').count(), 0);
});
