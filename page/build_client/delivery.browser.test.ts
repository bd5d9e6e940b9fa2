import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Download, Page } from 'playwright-core';
import { toast } from '../../tools/testing/browser';
import { built, HOST, openSignedIn } from './testing/service';

declare global {
  interface Window {
    installs: { request: { terminalId: string; bundleB64: string }; answer: (result: object) => void }[];
  }
}

/** Starts a custom build whose source is told apart by its name. */
const build = (page: Page, name: string, parent?: string) =>
  page.evaluate(([text, uid]) => void window.buildEX5(text.padEnd(200, ' '), undefined, uid), [
    `// ${name}`,
    parent,
  ] as const);

const answerInstall = (page: Page, index: number, ok: boolean, failure: object = { error: 'disk full' }) =>
  page.evaluate(
    ([at, works, why]) => {
      const terminal = { id: 'b', label: 'Terminal b', dir: '/b' };
      const written = ['/b/MQL5/Presets/X.set'];
      const done = { ok: true, terminal, ex5: 'X.ex5', navigator: 'Expert Advisors › X', template: 'X', written };
      window.installs[at]!.answer(works ? done : { ok: false, ...why });
    },
    [index, ok, failure] as const,
  );

test('two builds that finish together both reach the trader, also when the first is just being installed', async () => {
  const page = await openSignedIn((_path, request) => built({ filename: request.source.trim().slice(3) }), {
    before: HOST,
  });
  const downloads: string[] = [];
  page.on('download', (download: Download) => downloads.push(download.suggestedFilename()));
  const shows = (name: string) =>
    page.waitForFunction((file) => document.getElementById('install-file')!.textContent === file, `${name}.zip`);

  await Promise.all([build(page, 'one'), build(page, 'one')]);
  await toast(page, '✅ Build successful! Downloading one.zip');
  await shows('one');
  await page.selectOption('#install-terminals', 'b');
  await page.click('#install-start');
  assert.equal(await page.textContent('#install-start'), 'Installing…');

  // The second's picker knows nothing of the first's install.
  await build(page, 'two');
  await shows('two');
  assert.equal(await page.textContent('#install-start'), 'Install');
  await answerInstall(page, 0, true);
  await toast(page, '✅ Build successful! Installed into MetaTrader 5');
  assert.equal(await page.locator('#install-done').isVisible(), false);
  assert.equal(await page.inputValue('#install-terminals'), 'a');

  // An install that fails leaves the choice open.
  await page.click('#install-start');
  await answerInstall(page, 1, false);
  await page.waitForSelector('text=Could not install: disk full. Save the .zip instead');
  await page.click('#install-start');
  await answerInstall(page, 2, false, { error: 'another program has X.ex5 open (EBUSY)', held: true });
  await page.waitForSelector('text=another program has X.ex5 open (EBUSY). Try again in a minute.');
  await page.selectOption('#install-terminals', 'b');
  await page.click('#install-start');
  await answerInstall(page, 3, true);
  await page.waitForSelector('text=✅ Installed into Terminal b.');
  await page.click('#install-zip');
  await toast(page, '✅ Build successful! Installed into MetaTrader 5');
  assert.deepEqual(downloads, ['one.zip', 'two.zip']);

  // The terminal of the last install is chosen.
  await build(page, 'three');
  await shows('three');
  assert.equal(await page.inputValue('#install-terminals'), 'b');
});

test('a build that is not installed is not lost by a key or with the page', async () => {
  const page = await openSignedIn(() => built({}, { filename: 'EA_XAUUSD_1' }), { before: HOST });
  const unsaved = () =>
    page.evaluate(() => window.unsavedWork().flatMap(({ what }) => (what.startsWith('The build') ? what : [])));
  await page.evaluate(() => {
    (document.getElementById('eaSlug') as HTMLInputElement).value = 'GOLDM5';
  });
  const open = async () => {
    await build(page, 'one');
    await page.locator('#installPicker').waitFor();
  };
  await open();
  assert.equal(await page.evaluate(() => document.activeElement?.id), 'install-terminals');
  assert.deepEqual(await unsaved(), ['The build EA_XAUUSD_1.zip (GOLDM5) is not installed.']);
  const download = page.waitForEvent('download');
  await page.keyboard.press('Escape');
  assert.equal((await download).suggestedFilename(), 'EA_XAUUSD_1.zip');
  await page.locator('#installPicker').waitFor({ state: 'hidden' });
  assert.deepEqual(await unsaved(), []);

  await open();
  await page.click('#install-start');
  await answerInstall(page, 0, true);
  await page.getByText('X (GOLDM5)').waitFor();
  assert.deepEqual(await unsaved(), []);

  page.on('download', () => assert.fail('the build is installed'));
  await page.keyboard.press('Escape');
  await toast(page, '✅ Build successful! Installed into MetaTrader 5');
  assert.equal(await page.isVisible('#installPicker'), false);
});

test('a build that takes the place of another one says how to change over', async () => {
  const page = await openSignedIn((_path, request) => built(request), { before: HOST });
  const install = async (slug: string, at: number, parent?: string) => {
    await page.evaluate((name) => {
      (document.getElementById('eaSlug') as HTMLInputElement).value = name;
    }, slug);
    await build(page, slug, parent);
    await page.click('#install-start');
    await answerInstall(page, at, true);
    await page.getByText(`X (${slug})`).waitFor();
    const [told = ''] = await page.locator('#install-done p', { hasText: 'magic number' }).allTextContents();
    await page.click('#install-end');
    return told.split('. ')[0];
  };
  const other = 'To replace an earlier build, take its chart when none of its trades is open';
  assert.equal(await install('GOLDM5', 0), '', 'the first');
  assert.equal(await install('GOLDM5', 1), other);
  assert.equal(await install('GOLDM6', 2), other, 'the better one often gets another name');
  const same = 'Take the earlier build off its chart first';
  assert.equal(await install('GOLDM5', 3, 'uid'), same, 'it keeps the magic number of the build that it names');

  await build(page, 'zip', 'uid');
  await page.click('#install-zip');
  await toast(page, `✅ Build successful! ${same}. Downloading EA_`);
});

test('a ready engine without a name is told from the one before it by its values, also after a restart', async () => {
  const page = await openSignedIn((_path, request) => built(request), { before: HOST });
  const risk = '#itV5Card2 [data-eng-input="RiskPercent"]';
  const install = async (style: string, value?: string) => {
    await page.evaluate((name) => {
      window.setMode('it');
      window.itSetStyle(name);
    }, style);
    if (value) await page.fill(risk, value);
    await page.evaluate(() => void window.engBuildEngineEX5());
    await page.click('#install-start');
    await answerInstall(page, (await page.evaluate(() => window.installs.length)) - 1, true);
    await page.locator('.install-heading').waitFor();
    const told = await page.locator('#install-done p', { hasText: 'other values' }).allTextContents();
    await page.click('#install-end');
    return told;
  };
  assert.deepEqual(await install('v5', '0.25'), []);
  assert.deepEqual(await install('v7'), [], 'another engine');
  await page.reload();
  await page.evaluate(() => {
    window.ULVR!.session = { customerId: 'customer', token: 'the-token-of-the-session' };
  });
  assert.deepEqual(await install('v5'), ['It also has other values: RiskPercent 0.25 → 1.05.']);
  assert.deepEqual(await install('v5'), []);
});

test('a damaged build is neither saved nor called a success', async () => {
  const page = await openSignedIn(() => built({ filename: 'EA_XAUUSD_1' }), { before: HOST });
  page.on('download', () => assert.fail('nobody can use this file'));
  await build(page, 'one');
  await page.click('#install-start');
  await answerInstall(page, 0, false, { error: 'X.ex5 is empty', damaged: true });
  await page.getByText('Could not install: X.ex5 is empty. Please build it again.').waitFor();
  assert.equal(await page.isVisible('#install-zip'), false);
  assert.equal(await page.evaluate(() => window.unsavedWork().some(({ what }) => what.startsWith('The build'))), false);
  await page.keyboard.press('Escape');
  await page.locator('#installPicker').waitFor({ state: 'hidden' });
  assert.doesNotMatch((await page.textContent('#toast')) ?? '', /successful/);
});

test('a full storage and a damaged ledger stop no build', async () => {
  const page = await openSignedIn((_path, request) => built({ filename: request.filename }), {
    storage: { ulvr_qvx_build_ledger: '[null, 7, {"build_uid": "old"}, {"build_uid": 5}]', qv_terms_accepted_v1: '1' },
  });
  const uids = () =>
    page.evaluate(() =>
      JSON.parse(localStorage.getItem('ulvr_qvx_build_ledger')!).map((entry: any) => entry.build_uid),
    );
  await build(page, 'one');
  await toast(page, '✅ Build successful!');
  assert.deepEqual((await uids()).slice(1), ['old']);
  await page.evaluate(() => {
    document.getElementById('toast')!.textContent = '';
    Storage.prototype.setItem = () => {
      throw new DOMException('full', 'QuotaExceededError');
    };
  });
  await build(page, 'two');
  await toast(page, '✅ Build successful!');
  assert.equal((await uids()).length, 2);
});
