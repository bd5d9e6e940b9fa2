import assert from 'node:assert/strict';
import { test } from 'node:test';
import { openPage } from '../../tools/testing/browser';

test('Generate EA opens the dialog after a success, and only then', async () => {
  const page = await openPage();
  const alerts: string[] = [];
  page.on('dialog', async (dialog) => {
    alerts.push(dialog.message());
    await dialog.accept();
  });
  const generate = () => page.evaluate(() => window.doGenerate());
  const dialogShown = () => page.locator('#outputModal').isVisible();
  // Stands in for the generator: writes what `answer` holds, or fails when it holds nothing.
  const answer = (source: string) =>
    page.evaluate((text) => {
      window.generateEA = () => {
        if (!text) return false;
        document.getElementById('output')!.textContent = text;
        document.getElementById('output')!.hidden = false;
        return true;
      };
    }, source);
  await answer('void OnTick() {}');

  // The check works from every page and leads to the field.
  await page.evaluate(() => window.go('analyser'));
  for (const [slug, message] of [
    ['', 'EA Slug is required'],
    ['   ', 'EA Slug is required'],
    ['ABCDEFGHI', 'you entered 9'],
    ['AB-1', 'invalid characters'],
    ['ÄB', 'invalid characters'],
  ] as const) {
    await page.evaluate((value) => {
      (document.getElementById('eaSlug') as HTMLInputElement).value = value;
    }, slug);
    assert.equal(await generate(), false);
    assert.ok(alerts.pop()?.includes(message), slug);
    assert.equal(await page.locator('#eaSlug:focus[aria-invalid="true"]').isVisible(), true);
    assert.equal(await dialogShown(), false);
  }

  await page.fill('#eaSlug', ' AB_1 ');
  assert.equal(await generate(), true);
  assert.equal(await dialogShown(), true);
  assert.equal(await page.locator('#outputNotInEa').isVisible(), false);
  await page.click('#copyCodeBtn');
  await page.waitForFunction(() => document.getElementById('toast')!.textContent === '✅ Code copied!');
  assert.equal(await page.evaluate(() => navigator.clipboard.readText()), 'void OnTick() {}');
  await page.click('#outputModal >> text=Close');

  // A failure keeps the earlier source and opens nothing.
  await answer('');
  assert.equal(await generate(), false);
  assert.equal(await dialogShown(), false);
  assert.equal(await page.textContent('#output'), 'void OnTick() {}');

  // What the forms ask for and the EA lacks is named.
  await answer('void OnTick() {}');
  await page.evaluate(() => window.showPage('page-risk'));
  await page.check('#enableMaxWeeklyLoss');
  await page.evaluate(() => {
    window.addTimeWindow();
    const event = { name: 'NFP', date: '2026.01.09', time: '24:00', dateTime: '', currency: 'USD', impact: 'High' };
    window.fetchedNewsEvents = [event];
    (document.getElementById('riskPerTradePct') as HTMLInputElement).value = '';
    for (const id of ['cpPat_Doji', 'ci-2-enabled', 'avoidNews', 'useAINewsCalendar'])
      (document.getElementById(id) as HTMLInputElement).checked = true;
  });
  await generate();
  assert.deepEqual(await page.locator('#outputNotInEa li').allTextContents(), [
    'Risk Per Trade (it is 0: every trade takes the fixed Lot Size)',
    'Max Weekly Loss',
    'Avoid Trading During News (no fetched news events to avoid)',
    'News events whose date or time cannot be read',
    'A custom time window with "Trade During This Time" (it blocks no other hours)',
    'Candlestick patterns (the Candle Filters switch is off)',
    'Custom Indicator 3 (it has no file name)',
  ]);
  await page.evaluate(() => window.closeModal());

  // A long line scrolls inside the dialog, whose buttons stay in reach on the narrowest window.
  await page.setViewportSize({ width: 1024, height: 700 });
  await answer(`void OnTick() {} // ${'long '.repeat(400)}`);
  await generate();
  await page.click('#outputModal footer >> text="Close"');
  await answer('void OnTick() {}');

  // With the ready engines chosen, the button leads to their path; the Custom Build path stays open to others.
  await page.evaluate(() => {
    window.doGenerateEngine = () => (document.title = 'engine path');
    window.setMode('it');
    window.doGenerate();
  });
  assert.equal(await page.title(), 'engine path');
  assert.equal(await dialogShown(), false);
  assert.equal(await page.evaluate(() => window.generateCustomBuild()), true);
  assert.equal(await dialogShown(), true);
  assert.deepEqual(alerts, []);
});

test('a generation stops where the EA would do something else than the forms say', async () => {
  const page = await openPage();
  const generate = async () => {
    const alert = page.waitForEvent('dialog').then(async (dialog) => {
      await dialog.accept();
      return dialog.message();
    });
    await page.evaluate(() => window.generateEA());
    return (await alert).split('\n').slice(2, -2);
  };
  await page.evaluate(() => {
    window.applyConfig({
      basic: { tradeDirection: 'buy' },
      conditions: { buyExit: [{ timeframe: 'M5', indicator: 'RSI', operator: 'above' }] },
      hedging: { enabled: true, method: 'indicators', buyTriggerLoss: -100 },
    });
    document.querySelector<HTMLInputElement>('#sellEntryCond1 [value=M5]')!.click();
    document.querySelector<HTMLInputElement>('#ci-0-enabled')!.click();
    document.querySelector<HTMLInputElement>('#ci-0-name')!.value = 'Trend';
    window.ciAddParam(0);
    const [, second] = document.querySelectorAll<HTMLInputElement>('.ci-param-value');
    second!.value = '5';
    document.querySelector<HTMLInputElement>('.ci-param-name')!.value = 'Period';
  });
  assert.deepEqual(await generate(), [
    'Trade Direction: choose it on Basic Parameters.',
    'SELL Entry Conditions: no condition has a timeframe. Tick at least one.',
    'Exit Conditions, BUY Exit Conditions, Condition 1, Operator: nothing is chosen.',
    'Auto Hedging, 🟢 BUY Hedge Configuration (triggers when SELL positions lose), BUY Hedge Trigger Loss ($): -100 is below 0.',
    'Custom Indicator 1: parameter 1 (Period) has no value, but a later one has.',
  ]);
  // An empty list is a choice: the indicator alone may decide.
  await page.evaluate(() => {
    document.querySelector('#sellEntryConditions')!.replaceChildren();
    window.setDir('BUY');
  });
  assert.equal((await generate()).length, 3);
});
