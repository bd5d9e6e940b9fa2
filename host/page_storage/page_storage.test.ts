import assert from 'node:assert/strict';
import { mkdirSync, readFileSync, rmdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { eventually, install, PLATFORMS, type Platform } from '../../tools/testing/host';

/** Where the browser keeps what the page stores. */
const BROWSER: Record<Platform, string> = { Electron: '.', 'stand-in': 'browser-1/Default' };

const stored = (page: Page, ...keys: string[]) =>
  page.evaluate((names) => names.map((name) => localStorage.getItem(name)), keys);
/** The document's head reads the theme, before any other script of the page. */
const firstTheme = (page: Page) => page.evaluate(() => document.documentElement.dataset.theme);

for (const platform of PLATFORMS)
  test(`${platform}: what the browser has lost or taken back is there before the page reads it`, async () => {
    const installation = install({ platform });
    const copy = join(installation.userData, 'page_storage.json');
    const first = installation.start({ windowless: true });
    let page = await first.page();
    // From a version that kept no copy.
    await page.evaluate(() => Object.assign(localStorage, { builds: `Zoë "</script>${'x'.repeat(2 ** 20)}` }));
    await page.reload();
    const [builds] = await stored(page, 'builds');
    await page.evaluate(() => window.applyTheme('dark'));
    await first.closeWindow();
    await first.ended;
    rmSync(join(installation.userData, BROWSER[platform], 'Local Storage'), { recursive: true });

    const host = installation.start({ windowless: true });
    page = await host.page();
    assert.equal(await firstTheme(page), 'dark');
    assert.deepEqual(await stored(page, 'builds'), [builds]);

    // Nothing can be written in the place of the store's new file, as on a full disk.
    mkdirSync(`${copy}.part`);
    await page.evaluate(() => window.applyTheme('light'));
    await page.evaluate(() => window.applyTheme('dark'));
    const losses: [what: string, lose: string, theme: string][] = [
      ['all', 'localStorage.clear()', 'dark'],
      [
        'a change, but not a later one of something else',
        `Object.assign(localStorage, { ulvr_theme: 'light', 'ulvr_theme changes': 1, other: '', 'other changes': 99 })`,
        'dark',
      ],
      ['a part', 'delete localStorage.builds', 'dark'],
      ['nothing, but the copy is old', `Object.assign(localStorage, { ulvr_theme: 'light' })`, 'light'],
      [
        'nothing, but a second instance has written the copy',
        `qvStorage.keep({ ulvr_theme: 'dark', 'ulvr_theme changes': '1', other: '', 'other changes': '100' })`,
        'light',
      ],
    ];
    for (const [what, lose, theme] of losses) {
      await page.evaluate(lose);
      await page.reload();
      assert.equal(await firstTheme(page), theme, what);
      assert.deepEqual(await stored(page, 'ulvr_theme', 'builds'), [theme, builds], what);
    }
    assert.equal(JSON.parse(readFileSync(copy, 'utf8')).ulvr_theme, 'dark');

    rmdirSync(`${copy}.part`);
    await host.closeWindow();
    await host.ended;
    await eventually(() => assert.equal(JSON.parse(readFileSync(copy, 'utf8')).ulvr_theme, 'light'));
  });
