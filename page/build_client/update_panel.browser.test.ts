import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import type { UpdateItem } from '../../bridge/records';
import { reopenPage } from '../../tools/testing/browser';

declare global {
  interface Window {
    /** What the page has asked of the host. */
    asked: unknown[][];
    /** Answers the last question with this status, or fails. */
    answer: (status?: object) => void;
    updates: { items: unknown[]; settings: object; error: string; signedIn: boolean };
    /** What happens every 15 seconds. */
    exchange: () => Promise<void>;
  }
}

const HOST = `
  const start = window.setInterval;
  window.setInterval = (run, every) => (every === 15000 ? (window.exchange = run) : start(run, every));
  window.asked = [];
  window.updates = { settings: { auto: false, window: 'weekend' }, items: [], error: '', signedIn: true };
  const ask = (name) => (...given) => {
    window.asked.push([name, ...given]);
    return new Promise((resolve, reject) => {
      window.answer = (status) => (status ? resolve(status) : reject(new Error('gone')));
    });
  };
  window.qvUpdate = {
    cred: async ({ token }) => window.asked.push(['cred', token]),
    status: async () => window.updates,
    onEvent() {},
    ...Object.fromEntries(['settings', 'hold', 'check', 'restart'].map((name) => [name, ask(name)])),
  };`;

const item: UpdateItem = {
  uid: 'u1',
  name: 'Robot<b>',
  symbol: 'XAUUSD',
  terminal: 'Broker "MT5"',
  engine: 'v7',
  state: 'current',
  release: '',
  latest: '1.85',
  hold: false,
  note: '',
};

const CASES: [row: Partial<UpdateItem>, text: string | undefined, control: string][] = [
  [{}, 'Up to date', 'hold this version'],
  [{ release: '1.84' }, 'Up to date · release 1.84', 'hold this version'],
  [{ state: 'available', note: '<i>' }, 'Release 1.85 available · <i>', 'Update now hold this version'],
  [
    { state: 'prepared', restart: true },
    'Release 1.85 installed · MetaTrader 5 must be restarted once to load it (about 20 seconds)',
    'Restart MetaTrader 5 now hold this version',
  ],
  [
    { state: 'prepared', restart: true, unsaved: true },
    'Release 1.85 installed · MetaTrader 5 must be restarted to save the engine’s inputs (about 20 seconds)',
    'Restart MetaTrader 5 now hold this version',
  ],
  [{ state: 'prepared' }, 'Release 1.85 ready · switches when the engine has no open position', 'hold this version'],
  [{ state: 'ordered', note: 'waiting', latest: '' }, 'Release ready · waiting', 'hold this version'],
  [{ state: 'applied' }, 'Switching to release 1.85…', ''],
  [
    { state: 'manual', template: 'QV X_r185.tpl' },
    'Release 1.85 installed · in the Navigator, right-click Expert Advisors › Refresh; then right-click the chart › Templates › QV X_r185 once',
    '',
  ],
  [{ state: 'manual', note: 'several charts' }, 'Several charts', ''],
  [{ state: 'failed', note: 'no start' }, 'Update did not complete · no start', ''],
  [{ state: 'error' }, 'Update did not complete', ''],
  [{ state: 'fixed' }, 'No automatic updates for this build', ''],
  [{ state: 'unknown' }, undefined, ''],
];

const open = async () => {
  const page = await reopenPage({ before: HOST });
  await page.evaluate(() => {
    window.go('analyser');
    window.showPage('anl-page-ilogs');
  });
  await page.getByRole('button', { name: 'Settings', exact: true }).click();
  return page;
};

const bring = (page: Page, news: object) =>
  page.evaluate((changes) => {
    window.updates = { ...window.updates, ...changes };
    return window.exchange();
  }, news);

test('each engine tells where it stands, and what the trader can do', async () => {
  const page = await open();
  await bring(page, { items: CASES.map(([row]) => ({ ...item, ...row })), error: 'No <server>.' });
  const rows = await page.locator('.live-update').all();
  const shown = CASES.filter(([, text]) => text);
  assert.equal(rows.length, shown.length);
  for (const [at, [, text, control]] of shown.entries()) {
    assert.equal(await rows[at]!.locator('.live-update-state').innerText(), text);
    const controls = await rows[at]!.locator('.live-update-actions').innerText();
    assert.equal(controls.replace(/\s+/g, ' ').trim(), control);
  }
  assert.equal(await rows[0]!.locator('> :first-child').textContent(), 'Robot<b> (XAUUSD)');
  assert.equal(await rows[0]!.getAttribute('title'), 'Broker "MT5"');
  await page.getByText('No <server>.').waitFor();

  const terminals = ['MetaTrader 5 (AAAAAAAA)', 'MetaTrader 5 (BBBBBBBB)'];
  await bring(page, { items: terminals.map((terminal) => ({ ...item, terminal })) });
  assert.deepEqual(await page.locator('.live-update-terminal').allInnerTexts(), terminals);
});

test('a check that finds no engine says so, and why', async () => {
  const page = await open();
  const none = page.getByText('No engine found on a chart.');
  assert.equal(await none.count(), 0);
  await bring(page, { lastCheck: 1 });
  await none.waitFor();
  await bring(page, { items: [item] });
  assert.equal(await none.count(), 0);
});

test('signed out, the panel leads to the sign-in; where an engine waits for it, it does so without being opened', async () => {
  const page = await open();
  const signIn = page.locator('#ilg-upd').getByRole('button', { name: 'Sign in' });
  assert.equal(await signIn.count(), 0);
  await bring(page, { signedIn: false, error: 'Open it once.' });
  await page.getByRole('button', { name: 'Settings', exact: true }).click();
  await signIn.click();
  await page.getByLabel('Access token').waitFor();
  await page.evaluate(() => {
    window.updates = { ...window.updates, signedIn: true };
  });
  await page.getByRole('button', { name: 'Cancel', exact: true }).click();
  await signIn.waitFor({ state: 'detached' });
  await bring(page, { signedIn: false, error: '' });
  assert.equal(await signIn.isVisible(), false);
});

test('every control reaches the host; an open list stays open, and a failure gives the button back', async () => {
  const page = await open();
  await bring(page, {
    items: [
      { ...item, state: 'available' },
      { ...item, state: 'prepared', restart: true, uid: 'u2' },
    ],
  });
  const last = () => page.evaluate(() => window.asked.at(-1));
  const answer = (news?: object) =>
    page.evaluate((changes) => window.answer(changes && { ...window.updates, ...changes }), news);

  for (const [label, busy, question] of [
    ['Update now', 'Updating…', ['check', 'u1']],
    ['Check for engine updates', 'Checking…', ['check', '']],
    ['Restart MetaTrader 5 now', 'Restarting MetaTrader 5…', ['restart', 'u2']],
  ] as const) {
    await page.getByRole('button', { name: label }).click();
    assert.ok(await page.getByRole('button', { name: busy }).isDisabled());
    assert.deepEqual(await last(), question);
    // Nothing new from the host does not mean that it is done.
    await bring(page, {});
    assert.ok(await page.getByRole('button', { name: busy }).isDisabled());
    await answer();
    await page.getByRole('button', { name: label }).waitFor();
  }

  await page.getByLabel('hold this version').first().click();
  assert.deepEqual(await last(), ['hold', 'u1', true]);
  await page.getByLabel('Update engines automatically').click();
  assert.deepEqual(await last(), ['settings', { auto: true }]);
  const list = page.getByLabel('When a running engine switches');
  await list.selectOption('flat');
  assert.deepEqual(await last(), ['settings', { window: 'flat' }]);
  await list.focus();
  await bring(page, { items: [] });
  assert.equal(await page.locator('.live-update').count(), 2);
  await list.blur();
  await bring(page, {});
  assert.equal(await page.locator('.live-update').count(), 0);
});

test('a build that waits for another one’s update says so until its own is done', async () => {
  const page = await open();
  const items = ['u1', 'u2'].map((uid) => ({ ...item, uid, state: 'available' }));
  await bring(page, { items });
  const buttons = page.locator('.live-update button');
  await buttons.nth(0).click();
  const answerFirst = await page.evaluateHandle(() => window.answer);
  await buttons.nth(1).click();
  await answerFirst.evaluate((answer, first) => {
    answer({ ...window.updates, items: [{ ...first, state: 'applied' }, window.updates.items[1]] });
  }, items[0]);
  await page.getByText('Switching to release').waitFor();
  assert.deepEqual(await buttons.allInnerTexts(), ['Updating…']);
  await page.evaluate(() => window.answer(window.updates));
  await page.waitForFunction(() => document.querySelectorAll('.live-update button:enabled').length === 2);
});

test('each sign-in hands its token to the updater once, also the token of the last one', async () => {
  const page = await open();
  const exchangeAs = (token?: string) =>
    page.evaluate(async (given) => {
      const now = window.ULVR!.session?.token;
      if (given !== now) window.ULVR!.session = given ? { customerId: 'c', token: given } : undefined;
      await window.exchange();
    }, token);
  for (const token of ['one', 'one', undefined, 'one', 'two']) await exchangeAs(token);
  assert.deepEqual(await page.evaluate(() => window.asked.map(([, token]) => token)), ['one', 'one', 'two']);
});
