import assert from 'node:assert/strict';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, before, test } from 'node:test';
import type { Page } from 'playwright-core';
import type { Alert, LogLines } from '../../bridge/records';
import { type Service, startService } from '../../tools/service/service';
import { makeTerminal, terminalsIn } from '../../tools/terminal/data_folder';
import { createTerminal } from '../../tools/terminal/terminal';
import { eventually, type Host, install } from '../../tools/testing/host';

declare global {
  interface Window {
    received: LogLines[];
  }
}

const installation = install();
const settingsFile = join(installation.userData, 'live_monitor.json');
const terminal = createTerminal(makeTerminal(terminalsIn(installation.home), 'Broker MT5'));
let service: Service;
let host: Host;
let page: Page;

before(async () => {
  service = await startService();
  await installation.buildHost({ service: service.url });
  // The page does not begin to watch by itself, at a moment of its own.
  writeFileSync(settingsFile, '{"terminals": 5, "email": true, "auto": false}');
  host = installation.start();
  page = await host.page();
});
after(() => service.close());

test('settings of another form count as not chosen, and a change keeps the others', async () => {
  assert.deepEqual(await page.evaluate(() => window.qvWatch!.settings()), { email: true, auto: false });
  const saved = { email: true, auto: false, login: true };
  assert.deepEqual(await page.evaluate(() => window.qvWatch!.saveSettings({ login: true })), saved);
  assert.deepEqual(JSON.parse(readFileSync(settingsFile, 'utf8')), saved);
});

test('alerts show on the desktop, and go by mail where the trader wants that', async () => {
  const notify = (alert: Partial<Alert>) =>
    page.evaluate((given) => window.qvWatch!.notify({ title: '', body: '', sev: 'CRITICAL', ...given }), alert);
  await notify({ title: 'T'.repeat(100), body: 'b'.repeat(1000) });
  await notify({ title: 'Warning', body: undefined, sev: 'WARNING' });
  assert.deepEqual((await host.state()).notifications, [
    { title: 'T'.repeat(80), body: 'b'.repeat(400), silent: false },
    { title: 'Warning', body: '', silent: true },
  ]);

  const mailed = {
    title: 'No engine can trade',
    body: 'Trading is off.',
    email: true,
    token: 'a-token-of-the-session',
  };
  const meta = { term: 'Broker MT5' };
  await page.evaluate(() => window.qvWatch!.saveSettings({ email: false }));
  await notify({ ...mailed, key: 'unwanted' });
  await page.evaluate(() => window.qvWatch!.saveSettings({ email: true }));
  await notify({ ...mailed, key: 'J7', meta });
  await eventually(() => {
    const mails = service.requests.filter(({ path }) => path === '/notify').map(({ body }) => body);
    const { title, body: text, token } = mailed;
    assert.deepEqual(mails, [{ session_token: token, severity: 'CRITICAL', title, text, meta }]);
  });
});

test('what terminals log reaches the page in messages of moderate size', async () => {
  const lines = Array.from({ length: 4500 }, (_, n) => `line ${n}`);
  for (const line of lines) terminal.log('experts', 'Trend (US30.cash,M5)', line);
  await page.evaluate(async () => {
    window.received = [];
    window.qvWatch!.onLines((batch) => window.received.push(batch));
    await window.qvWatch!.start((await window.qvMt5!.terminals()).terminals!);
  });
  await page.waitForFunction(() => window.received.length === 3);
  const batches = await page.evaluate(() => window.received);
  assert.deepEqual(
    batches.map(({ label, kind, lines: { length }, more }) => [label, kind, length, more]),
    [2000, 2000, 500].map((length) => ['Broker MT5', 'experts', length, length === 2000]),
  );
  assert.deepEqual(
    batches.flatMap((batch) => batch.lines.map((line) => line.split('\t')[4])),
    lines,
  );
});

test('a problem reaches the trader while the window is closed, and a click on its notification opens it', async () => {
  await page.reload();
  await page.waitForFunction(() => window.LIVE.on);
  await page.evaluate(() => {
    window.ULVR!.session = { customerId: 'customer', token: 'another-token-of-the-session' };
  });
  const expectVisible = (visible: boolean) =>
    eventually(async () => assert.equal((await host.state()).windows[0]?.visible, visible));
  await host.closeWindow();
  await expectVisible(false);

  terminal.log('journal', 'Experts', 'automated trading is disabled');
  await eventually(async () => {
    assert.match((await host.state()).notifications.at(-1)!.body!, /^Automated trading is switched off/);
    const mail = service.requests.findLast(({ path }) => path === '/notify')!.body;
    assert.equal(mail.session_token, 'another-token-of-the-session');
    assert.match(mail.text, /^Automated trading is switched off/);
  });

  await host.state({ notification: true });
  await expectVisible(true);
  await page.evaluate(() => window.LIVE.stop());
  await host.closeWindow();
  assert.equal(await host.ended, 0);
});
