import assert from 'node:assert/strict';
import { readFileSync } from 'node:fs';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { toast } from '../../tools/testing/browser';
import { built, openSignedIn } from './testing/service';

const ledger = (page: Page): Promise<any[]> =>
  page.evaluate(() => JSON.parse(localStorage.getItem('ulvr_qvx_build_ledger') ?? '[]'));

/** Presses a button without waiting for the question that may follow. */
const press = (page: Page, name: 'engBuildEngineEX5' | 'buildEX5') => page.evaluate((run) => void window[run](), name);

const showSource = (page: Page, source: string) =>
  page.evaluate((text) => {
    document.getElementById('output')!.textContent = text;
    document.getElementById('outputModal')!.classList.add('show');
  }, source);

const SOURCE = `// ${'A source of the trader — with a dash. '.repeat(4)}\nvoid OnTick() {}\n`;

test('an engine is built from its card under its EA name, which is asked about when it comes back', async () => {
  const sent: any[] = [];
  const risk = '#itV5Card2 [data-eng-input="RiskPercent"]';
  const page: Page = await openSignedIn(async (_path, request) => {
    sent.push(request);
    if (sent.length === 2) await page.fill(risk, '1.1');
    return sent.length === 3 ? { ...built(request), bundle: '?' } : built(request);
  });
  const unsaved = () => page.evaluate(() => window.unsavedWork().map(({ what }) => what));
  let [question, answer] = ['', false];
  page.on('dialog', async (dialog) => {
    question = dialog.message();
    await (answer ? dialog.accept() : dialog.dismiss());
  });
  await page.evaluate(() => window.setMode('it'));
  await page.evaluate(() => window.itSetStyle('v5'));
  const build = async (name: string, said: string) => {
    await page.fill('#eaSlugIT', name);
    await press(page, 'engBuildEngineEX5');
    await toast(page, said);
  };

  await page.fill(risk, '105');
  await build('T1', '⚠️ Not built: RiskPercent is 105 %');
  await page.fill(risk, '1.05');
  const equity = '#itV5Card2 [data-eng-input="RiskRefEquity"]';
  await page.fill(equity, '50.125');
  await build('T1', '⚠️ Not built: RiskRefEquity reads 50.125, not 50125');
  // Of "50.000,0"
  await page.fill(equity, '50.0000');
  await build('T1', '⚠️ Not built: RiskRefEquity reads 50, not 50000');
  await page.fill(equity, '100000.0');
  await build('T-1', 'EA Slug invalid');
  const download = page.waitForEvent('download');
  await build('T1', '✅ Engine build successful! Downloading T1_V5VRAX_ENG_');
  assert.equal(readFileSync(await (await download).path(), 'utf8'), `the files of ${sent[0].filename}`);
  assert.match(sent[0].filename, /^T1_V5VRAX_ENG_\d{13}$/);
  assert.equal(sent[0].session_token, 'the-token-of-the-session');
  assert.match(sent[0].setText, /^Inp\w+=/m);
  assert.deepEqual(await unsaved(), [], 'the build holds what the card says');

  await page.fill(risk, '0.25');
  await build('T1', 'Build cancelled');
  assert.match(
    question,
    /^Slug 'T1' was already used on this machine\.\n\nIts latest build had other values: RiskPercent 1.05 → 0.25\.\n/,
  );
  assert.equal(sent.length, 1);
  await page.fill(risk, '1.05');
  answer = true;
  await build('T1', '✅ Engine build successful!');
  assert.deepEqual(await unsaved(), ['Your changes to VRAX (v5) are not saved.'], 'one came during the build');
  const entries = await ledger(page);
  assert.deepEqual(
    entries.map(({ build_uid, engine, slug }) => [build_uid, engine, slug]),
    sent.toReversed().map(({ filename }) => [`uid-of-${filename}`, 'v5', 'T1']),
  );

  await build('T1', '❌ Engine build failed: the build service sent a damaged file');
  assert.deepEqual(await unsaved(), ['Your changes to VRAX (v5) are not saved.']);
  await page.fill(risk, '1.05');
  assert.deepEqual(await unsaved(), [], 'the build before holds that');
  answer = false;
  await build('T1', 'Build cancelled');
  assert.doesNotMatch(question, /other values/);

  // Another engine of this name is another Expert Advisor.
  await page.evaluate(() => window.itSetStyle('v7'));
  answer = true;
  await build('T1', '✅ Engine build successful! Downloading T1_PORTV7');
  assert.doesNotMatch(question, /other values/);
  await page.evaluate(() => window.itSetStyle('v5'));
  await page.fill(risk, '0.25');
  answer = false;
  await build('T1', 'Build cancelled');
  assert.match(question, /other values: RiskPercent 1.05 → 0.25\.\n/);
});

const THREE = [4, 5, 6].map((line) => ({ line, message: `fault in ${line}`, location: '<b>code</b>' }));

for (const [name, answer, said, window = ''] of [
  [
    'compile errors',
    { success: false, errors: THREE },
    '❌ Compilation failed — 3 error(s)',
    '❌ Compilation Failed✕ 3 error(s) found Error 1Line 4 fault in 4 📍 Location: <b>code</b>',
  ],
  [
    'a refusal',
    { success: false, errors: [], error: ' ', message: 'Too many builds.' },
    '',
    '❌ Build Could Not Proceed✕ Too many builds. Close',
  ],
  ['a refusal without a word', {}, '', '❌ Compilation Failed✕ The build server rejected the request.'],
  ['no file', { success: true, filename: 'x.zip' }, '❌ Build failed: the build service sent no file'],
  ['a damaged file', { success: true, bundle: '?' }, '❌ Build failed: the build service sent a damaged file'],
] as const)
  test(`${name}: the trader is told, and nothing looks built`, async () => {
    const page = await openSignedIn(() => answer);
    await showSource(page, SOURCE);
    await page.click('#buildEx5Btn');
    await (said ? toast(page, said) : page.locator('#compileErrors').waitFor());
    const text = ((await page.locator('#compileErrors').allTextContents())[0] ?? '').replace(/\s+/g, ' ').trim();
    assert.ok(text.startsWith(window), text);
    assert.equal(await page.textContent('#buildEx5Btn'), '🔨 Build .ex5 (Compiled)');
    assert.equal(await page.locator('#buildEx5Btn').isEnabled(), true);
    assert.deepEqual(await ledger(page), []);
  });

test('signed out, nothing is sent; the sign-in leads back to the build, whose source then knows of it', async () => {
  const sent: any[] = [];
  const page = await openSignedIn((_path, request) => {
    sent.push(request);
    return built(request);
  });
  await page.evaluate(() => {
    window.ULVR!.session = undefined;
    (document.getElementById('eaSlug') as HTMLInputElement).value = 'MINE';
    window.doGenerate();
  });
  const asked = page.getByText('Sign in to build: ');
  await page.click('#buildEx5Btn');
  await asked.waitFor();
  await page.keyboard.press('Escape');
  await asked.waitFor({ state: 'hidden' });
  assert.equal(await page.isEnabled('#buildEx5Btn'), true);

  await page.click('#buildEx5Btn');
  await page.fill('#profile-customer', 'C-1');
  await page.fill('#profile-token', 'the-token-of-the-session');
  await page.keyboard.press('Enter');
  // This page has no host that keeps the sign-in, which is said before it goes on.
  await page.getByText('it lasts until you close').waitFor();
  await page.keyboard.press('Enter');
  await toast(page, 'Signed in. This EA now uses your sign-in');
  assert.equal(sent.length, 0);
  await page.click('#buildEx5Btn');
  await toast(page, '✅ Build successful!');
  assert.match(sent[0].source, /"C-1"/);
  assert.equal((await ledger(page))[0]!.slug, 'MINE');

  // An engine has nothing of the sign-in in it.
  await page.evaluate(() => {
    window.ULVR!.session = undefined;
    window.closeModal();
    window.setMode('it');
  });
  await press(page, 'engBuildEngineEX5');
  await page.fill('#profile-customer', 'C-1');
  await page.fill('#profile-token', 'the-token-of-the-session');
  for (let pressed = 0; pressed < 2; pressed++) await page.keyboard.press('Enter');
  await toast(page, '✅ Engine build successful!');
});

test('a sign-in that is no longer accepted is replaced there and then, and the build goes on', async () => {
  const sent: any[] = [];
  const page = await openSignedIn((_path, request) => {
    if (request.session_token !== 'the-present-token-of-the-user') return 401;
    sent.push(request);
    return built(request);
  });
  await page.evaluate(() => {
    (document.getElementById('eaSlug') as HTMLInputElement).value = 'MINE';
    window.doGenerate();
  });
  const asked = page.getByText('does not accept your access token any more. It says: No.');
  const signIn = async () => {
    await asked.waitFor();
    await page.fill('#profile-token', 'the-present-token-of-the-user');
    for (let pressed = 0; pressed < 2; pressed++) await page.keyboard.press('Enter');
  };
  await page.click('#buildEx5Btn');
  await asked.waitFor();
  assert.equal(await page.evaluate(() => document.activeElement?.id), 'profile-token');
  await page.keyboard.press('Escape');
  await page.locator('#buildEx5Btn', { hasText: 'Build .ex5' }).waitFor();
  assert.equal(await page.locator('#compileErrors').count(), 0);

  await page.click('#buildEx5Btn');
  await signIn();
  await toast(page, '✅ Build successful!');

  // The source, which reports to the customer, is made anew.
  await page.evaluate(() => {
    window.ULVR!.session = { ...window.ULVR!.session!, token: 'a-token-that-has-expired' };
  });
  await page.click('#buildEx5Btn');
  await page.fill('#profile-customer', 'C-2');
  await signIn();
  await toast(page, 'Signed in as another customer');
  assert.equal(sent.length, 1);
  await page.click('#buildEx5Btn');
  await toast(page, '✅ Build successful!');
  assert.match(sent[1].source, /"C-2"/);
});

test('after a failed build, the source that was sent can be saved, and older editors read it', async () => {
  const patched = SOURCE.replace('OnTick', 'OnTimer');
  const answers = [undefined, '<h1>Busy</h1>', { success: false, error: 'No.' }];
  const sent: any[] = [];
  const page = await openSignedIn((_path, request) => {
    sent.push(request);
    return answers.shift();
  });
  const told: string[] = [];
  await page.exposeFunction('tell', (message: string) => void told.push(message));
  await page.evaluate(() => {
    const { showToast } = window;
    window.showToast = (message, type) => {
      if (type === 'rd') void (window as any).tell(message);
      showToast(message, type);
    };
    (document.getElementById('eaSlug') as HTMLInputElement).value = 'MINE';
  });
  page.on('dialog', async (dialog) => {
    told.push(dialog.message());
    await dialog.accept();
  });
  await showSource(page, SOURCE);

  const saved = async (act: () => Promise<unknown>) => {
    const download = page.waitForEvent('download');
    await act();
    assert.equal((await download).suggestedFilename(), 'MINE.mq5');
    return readFileSync(await (await download).path(), 'utf8');
  };
  const build = () => page.evaluate((source) => void window.buildEX5(source, { changes: ['Timer'] }), patched);
  for (const reason of ['cannot be reached', 'sent an answer that cannot be read']) {
    assert.equal(await saved(build), `\uFEFF${patched}`);
    assert.deepEqual(told.splice(0), [
      `❌ Build failed: the build service ${reason}`,
      'Build server unavailable. Download .mq5 source instead?',
    ]);
    const { source, patched: isPatched, patch_changes, config } = sent.pop();
    assert.deepEqual([source, isPatched, patch_changes], [patched, true, ['Timer']]);
    assert.equal(config.basic.eaSlug, 'MINE');
  }
  await build();
  assert.equal(await saved(() => page.click('text=Download .mq5 Instead')), `\uFEFF${patched}`);
  await page.click('#compileErrors >> text=Close');
  assert.equal(await saved(() => page.click('#dlMq5Btn')), `\uFEFF${SOURCE}`);
});

test("a build is called after its own source, which the Code Analyser can have from another strategy than the forms'", async () => {
  const page = await openSignedIn((_path, request) => built(request));
  await page.evaluate(() => {
    (document.getElementById('eaSlug') as HTMLInputElement).value = 'MINE';
  });
  const inputs = 'input string TradeSymbol = "EURUSD"; // Symbol\ninput string EA_Slug = "OLD1"; // Tag\n';
  for (const [source, name] of [
    [inputs + SOURCE, ['OLD1', 'EURUSD']],
    [SOURCE, ['MINE', 'XAUUSD']],
  ] as const) {
    const download = page.waitForEvent('download');
    await page.evaluate((text) => void window.buildEX5(text, { changes: ['Stop'] }), source);
    await download;
    const [{ slug, symbol }] = await ledger(page);
    assert.deepEqual([slug, symbol], name);
  }
});
