// What Electron does in another way, or without a desktop's services not at all.
import assert from 'node:assert/strict';
import { cpSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { before, test } from 'node:test';
import type { Page } from 'playwright-core';
import { eventually, type Host, type Installation, install } from '../../tools/testing/host';

const platform = 'stand-in';
const installation = install({ platform });
let host: Host;
let page: Page;
const inPage = <T>(code: string) => page.evaluate(code) as Promise<T>;

before(async () => {
  cpSync(join(installation.folder, 'build/app'), join(installation.folder, 'Adv_Exp'), { recursive: true });
  host = installation.start({ env: { QV_SANDBOX: '1' } });
  page = await host.page();
});

test('the browser shows the title that the host gives the window', async () => {
  await inPage(`document.title = 'Trade Log'`);
  await eventually(async () => assert.equal(await page.title(), 'Trade Log — SANDBOX (Adv_Exp)'));
});

test('the session survives a restart and is gone after signing out', async () => {
  const session = { customerId: 'C-1', token: 'a-token-of-twenty-characters' };
  assert.equal(await inPage(`qvSession.save(${JSON.stringify(session)})`), true);
  await page.reload();
  assert.deepEqual(await inPage(`qvSession.load()`), session);
  // A key that was cut short opens nothing more, but the next sign-in is kept.
  writeFileSync(join(installation.userData, 'safe-storage.key'), 'short');
  assert.equal(await inPage(`qvSession.load()`), null);
  assert.equal(await inPage(`qvSession.save(${JSON.stringify(session)})`), true);
  assert.deepEqual(await inPage(`qvSession.load()`), session);
  await inPage(`qvSession.clear()`);
  assert.equal(await inPage(`qvSession.load()`), null);
});

test('what a slow page stores as it goes reaches the host before the browser ends', async () => {
  await page.evaluate(() =>
    addEventListener('pagehide', () => {
      for (const end = Date.now() + 300; Date.now() < end; );
      void window.qvStorage!.keep({ late: 'stored' });
    }),
  );
  await host.state({ click: ['File', 'Exit'] });
  await host.ended;
  host = installation.start();
  page = await host.page();
  assert.equal(await inPage(`localStorage.getItem('late')`), 'stored');
});

test('after a dark page the next window opens dark, so that nothing light flashes', async () => {
  const dark = `matchMedia('(prefers-color-scheme: dark)').matches`;
  assert.equal(await inPage(dark), false);
  await inPage(`applyTheme('dark')`);
  await host.end();
  host = installation.start();
  page = await host.page();
  assert.equal(await inPage(dark), true);
});

test('a start that can show nothing says why, and a second one shows the window of the first', async () => {
  const HANGS = /running already, but does not answer/;
  const display = { DISPLAY: ':4242', WAYLAND_DISPLAY: '', BROWSER_WINDOW_HEADLESS: '' };
  const cases: [Installation, env: Record<string, string>, code: number, said: RegExp][] = [
    [installation, { CHROME_PATH: '/nowhere' }, 1, /install Chrome, Edge or Chromium/],
    [installation, {}, 0, /running already: its window has been brought to the front/],
    [install({ platform }), display, 1, /on the display ":4242"/],
    [installation, {}, 1, HANGS],
  ];
  for (const [place, env, code, expected] of process.platform === 'linux' ? cases : cases.slice(0, 2)) {
    if (expected === HANGS) host.process.kill('SIGSTOP');
    const start = place.start({ env });
    let said = '';
    for (const stream of [start.process.stdout!, start.process.stderr!])
      stream.on('data', (part) => {
        said += part;
      });
    const ended = await start.ended;
    host.process.kill('SIGCONT');
    assert.equal(ended, code);
    assert.match(said, expected);
  }
});
