import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { reopenPage } from '../../tools/testing/browser';

const PATH = '/brain-get-payload';
const signIn = (page: Page) =>
  page.evaluate(() => {
    window.ULVR!.session = { customerId: 'C-1', token: 'a token of twenty signs' };
  });
/** Opens the page, and waits for what its status line then says. */
const show = async (page: Page, status: string) => {
  await page.click('#nav-brain-v4');
  await page.getByText(status, { exact: true }).waitFor();
};
const texts = (page: Page, selector: string) => page.locator(selector).allTextContents();

const payload = {
  ...{ market_bias: 'Bullish', confidence: 63.6, lot_multiplier: 0, sl_multiplier: 1.234, regime: '<b>X&Y</b>' },
  ...{ session_quality: '71', strategy_fit_score: 58, block_entries: true, block_reason: '<img src=x> CPI' },
  ...{ event_warning: true, divergence_warning: false, scores: { regime: 40, macro: -60, event: '9; color: red' } },
};

test('the page shows the latest view, and never earlier figures as fresh ones', async () => {
  const service: Record<string, unknown> = { [PATH]: { success: true, payload, age_seconds: 42, stale: true } };
  const page = await reopenPage({ service });
  const asked: unknown[] = [];
  page.on('request', (request) => request.url().endsWith(PATH) && asked.push(request.postDataJSON()));
  await page.evaluate(() => window.go('generator'));
  const titles = () => page.textContent('.title-lines');
  const before = await titles();
  const view = () => page.getAttribute('#b4-dashboard', 'data-view');

  await show(page, 'Signed out: an EA generated now carries no key and gets no view.');
  assert.deepEqual([asked, await texts(page, '.virar-fact > b')], [[], Array(8).fill('—')]);
  assert.equal(await titles(), before);

  await signIn(page);
  await page.evaluate(() => {
    (document.getElementById('symbol') as HTMLInputElement).value = '';
  });
  await show(page, 'Last synthesis: 42s ago ⚠ stale');
  assert.deepEqual(asked, [{ runtime_key: 'C-1', symbol: 'XAUUSD' }]);
  const figures = ['Bullish', '64%', '1.00×', '1.23×', '1.00×', '<b>X&Y</b>', '0/100', '58/100'];
  assert.deepEqual(await texts(page, '.virar-fact > b'), figures);
  assert.deepEqual(await texts(page, '.virar-banners > :not([hidden])'), [
    '⛔ <img src=x> CPI',
    '⚠ Major economic event imminent',
  ]);
  const bars = () =>
    page.$$eval('.score', (rows) => rows.map((row) => `${row.textContent} ${row.querySelector('b')!.style.cssText}`));
  const drawn = await bars();
  assert.deepEqual(drawn.slice(0, 3), [
    'Regime+40 left: 50%; width: 20%;',
    'Macro-60 left: 20%; width: 30%;',
    'Event Risk0 left: 50%; width: 0%;',
  ]);
  assert.deepEqual([drawn.length, await view(), await page.textContent('#b4-symbol')], [8, 'fresh', 'XAUUSD']);

  for (const broken of [undefined, '<html>']) {
    service[PATH] = broken;
    await page.evaluate(() => document.getElementById('b4-last-update')!.replaceChildren());
    await show(page, 'Service unreachable. These figures are from the last reply.');
    assert.deepEqual([await texts(page, '.virar-fact > b'), await view()], [figures, 'failed']);
  }

  // Nothing but what a view cannot do without; then one that is refused
  service[PATH] = { success: true, payload: {} };
  await show(page, 'Last synthesis: 0s ago');
  const least = ['NEUTRAL', '0%', '1.00×', '1.00×', '1.00×', '—', '0/100', '0/100'];
  assert.deepEqual(await texts(page, '.virar-fact > b'), least);
  assert.deepEqual([await texts(page, '.virar-banners > :not([hidden])'), await bars()], [[], drawn]);
  service[PATH] = { success: false, payload };
  await page.evaluate(() => {
    const anHourOn = Date.now() + 3_600_000;
    Date.now = () => anHourOn;
  });
  const refused = page.waitForResponse(`**${PATH}`);
  await page.click('#nav-brain-v4');
  await (await refused).finished();
  assert.deepEqual(await texts(page, '.virar-fact > b'), least);
  assert.match((await page.textContent('#b4-last-update'))!, /^Last synthesis: 3[67]\d\ds ago$/);

  await page.evaluate(() => window.showPage('page-flowchart'));
  await page.click('.flow-node:has-text("Virar Intelligence")');
  assert.ok(await page.isVisible('#page-brain-v4'));
  assert.equal(await page.getAttribute('#nav-brain-v4', 'aria-current'), 'page');
});

test('switch, settings, file and reset', async () => {
  const page = await reopenPage();
  const config = () => page.evaluate(() => window.getBrainV4Config());
  const source = () =>
    page.evaluate(() => {
      (document.getElementById('eaSlug') as HTMLInputElement).value = 'T1';
      return window.doGenerate() && document.getElementById('output')!.textContent!;
    });
  await signIn(page);
  await page.evaluate(() => window.go('generator'));
  await page.click('#nav-brain-v4');
  const fresh = {
    ...{ enabled: true, customerId: 'C-1', interval: 60, warmup: 30, min_confidence: 25, dd_threshold: 5 },
    ...{ apply_lot: true, apply_sl: true, apply_tp: true, block_events: true, dd_protect: true, log_journal: true },
  };
  assert.deepEqual(await config(), fresh);
  assert.match(String(await source()), /^#define ULVR_RUNTIME_KEY "C-1"$/m);
  assert.match((await page.getAttribute('#outputVirar', 'class'))!, /tone-amber/);
  assert.match((await page.textContent('#outputNotices'))!, /every closed trade of the account with your customer id/);
  await page.evaluate(() => window.closeModal());

  await page.fill('#b4-interval', '45.9');
  await page.fill('#b4-dd-thresh', '7.5');
  await page.click('text=Apply SL Multiplier');
  const changed = { ...fresh, interval: 45, dd_threshold: 7.5, apply_sl: false };
  assert.deepEqual(await config(), changed);

  // What the EA cannot take stops the generation, unless the EA goes without the module
  const said: string[] = [];
  page.on('dialog', (dialog) => {
    said.push(dialog.message());
    void dialog.accept();
  });
  await page.fill('#b4-interval', '-5');
  await page.fill('#b4-warmup', '0.5');
  await page.fill('#b4-min-conf', '-5');
  assert.equal(await source(), false);
  assert.match(
    said.pop()!,
    /Virar Intelligence: "Synthesis Interval \(seconds\)" cannot be below 0\.\n.*"Warm-up Period \(minutes\)" needs an amount above 0\.\n\nCheck/,
  );
  await page.click('#sw-brainv4');
  assert.equal((await config()).enabled, false);
  assert.doesNotMatch(String(await source()), /Brain_|ULVR_RUNTIME_KEY/);
  await page.evaluate(() => window.closeModal());
  await page.fill('#b4-interval', '45');
  await page.fill('#b4-warmup', '30');
  await page.fill('#b4-min-conf', '25');

  // The file brings all of it back; one without it, or with the older module, changes nothing here
  const file = await page.evaluate(() => window.exportConfig({ noDownload: true })!);
  await page.click('#sw-brainv4');
  await page.fill('#b4-interval', '90');
  await page.evaluate((document) => {
    const { brain, ...older } = document;
    window.applyConfig({ ...older, brain: { enabled: false, riskProfile: 'balanced' } });
    window.applyConfig(older);
    window.resetAllConfig();
  }, file);
  assert.deepEqual(await config(), { ...changed, interval: 90 });
  await page.evaluate((document) => window.applyConfig(document), file);
  assert.deepEqual(await config(), { ...changed, enabled: false });
  assert.equal(await page.getAttribute('#sw-brainv4', 'aria-checked'), 'false');

  // A switch and its box that disagree count as on
  const states = await page.evaluate(() => {
    document.getElementById('sw-brainv4')!.classList.add('on');
    const disagreeing = window.getBrainV4Config().enabled;
    return [disagreeing, window.getToggleStateOR('nowhere'), window.getToggleStateOR('enableBrainV4')];
  });
  assert.deepEqual(states, [true, true, false]);
});

test('the older module stays off', async () => {
  const page = await reopenPage();
  const [spoilt, next] = await page.evaluate(() => {
    const first = window.getBrainConfig();
    first.enabled = true;
    window.applyConfig({ brain: { enabled: true, riskProfile: 'aggressive', wtCandle: 40 } });
    window.brainNormaliseWeights(null);
    return [first, window.getBrainConfig()];
  });
  assert.deepEqual({ ...spoilt, enabled: false }, next);
});
