import assert from 'node:assert/strict';
import { test } from 'node:test';
import { reopenPage, toast } from '../../tools/testing/browser';
import type { ControlId } from '../strategy/all_controls';
import { openForms } from '../strategy/testing/open_forms';

test('Generate EA opens the dialog after a success, and only then', async () => {
  const page = await reopenPage();
  const alerts: string[] = [];
  page.on('dialog', async (dialog) => {
    alerts.push(dialog.message());
    await dialog.accept();
  });
  const generate = () => page.evaluate(() => window.doGenerate());
  const dialogShown = () => page.locator('#outputModal').isVisible();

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
  assert.match((await page.textContent('#outputNotices'))!, /Virar Intelligence is on, but you are signed out/);
  await page.evaluate(() => window.editProfile());
  await page.fill('#profile-customer', 'C-1');
  await page.fill('#profile-token', 'the-token-of-the-session');
  await page.keyboard.press('Enter');
  await page.getByText('it lasts until you close').waitFor();
  await page.keyboard.press('Escape');
  assert.match((await page.textContent('#output'))!, /"C-1"/);
  assert.doesNotMatch((await page.textContent('#outputNotices'))!, /signed out/);
  await page.click('#copyCodeBtn');
  await page.waitForFunction(() => document.getElementById('toast')!.textContent === '✅ Code copied!');
  const source = await page.textContent('#output');
  assert.match(source!, /^void OnTick\(\)$/m);
  const lines = source!.split('\n').length;
  assert.equal((await page.textContent('#outputModal .gutter'))!.split('\n')[lines - 1], String(lines));
  assert.equal(await page.evaluate(() => navigator.clipboard.readText()), source);
  await page.click('#outputModal footer >> text="Close"');

  // A failure keeps the earlier source and opens nothing.
  await page.fill('#symbol', '');
  assert.equal(await generate(), false);
  assert.match(
    alerts.pop()!,
    /^❌ ERROR GENERATING EA:\n\nBasic Parameters, Trading Parameters: "Symbol" cannot be empty\.\n/,
  );
  assert.equal(await dialogShown(), false);
  assert.equal(await page.textContent('#output'), source);
  await page.fill('#symbol', 'XAUUSD');

  // What the forms ask for and the EA lacks is named.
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
  await page.evaluate(() => {
    const event = { name: 'NFP', date: '2999.01.09', time: '13:30', dateTime: '', currency: 'USD', impact: 'High' };
    window.fetchedNewsEvents = [event];
    (document.getElementById('useAINewsCalendar') as HTMLInputElement).checked = false;
  });
  await generate();
  const news = 'Avoid Trading During News (the fetched events need "Auto-Fetch News Calendar with AI")';
  assert.ok((await page.locator('#outputNotInEa li').allTextContents()).includes(news));

  // Each note leads to what it is about, also where a tab hides that.
  const follow = async (words: string) => {
    await generate();
    await page.click(`.output-notes .link:text-is("${words}")`);
    return page.evaluate(() => [document.querySelector('.ps.active')!.id, document.activeElement!.id]);
  };
  assert.deepEqual(await follow('SELL exits'), ['page-exit', 'sellExit-indicator1']);
  assert.deepEqual(await follow('Custom Indicator 3 (it has no file name)'), ['page-custom-indicators', 'ci-2-name']);
  await page.evaluate(() => {
    for (const id of ['enableGridTrading', 'enableCandleMonitoring'])
      (document.getElementById(id) as HTMLInputElement).checked = true;
    (document.getElementById('buyGridTier1Count') as HTMLInputElement).value = '0';
  });
  assert.deepEqual(await follow('BUY grid levels'), ['page-positions', 'buyGridTier2SL1']);
  const checkpoint = 'Candle monitoring: a checkpoint that never comes with the Reference Timeframe';
  assert.deepEqual(await follow(checkpoint), ['page-candle', 'candleTimingTimeframe']);
  assert.equal(await dialogShown(), false);

  // A long line scrolls inside the dialog, whose buttons stay in reach on the narrowest window.
  await page.setViewportSize({ width: 1024, height: 700 });
  await page.evaluate(
    (line) => {
      document.querySelector<HTMLTextAreaElement>('#manualGlobalVars')!.value = line;
    },
    `// ${'long '.repeat(400)}`,
  );
  await generate();
  await page.click('#outputModal footer >> text="Close"');

  // With the ready engines chosen, the button leads to their path.
  await page.evaluate(() => {
    window.doGenerateEngine = () => (document.title = 'engine path');
    window.setMode('it');
    window.doGenerate();
  });
  assert.equal(await page.title(), 'engine path');
  assert.equal(await dialogShown(), false);
  assert.deepEqual(alerts, []);
});

test('faults are told with their controls, and nothing is written', async () => {
  const page = await openForms();
  const faults = () =>
    page.evaluate(() => window.forms.readStrategy().faults.map(({ field, text }) => [field.closest('[id]')!.id, text]));
  assert.deepEqual(await faults(), []);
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
  assert.deepEqual(await faults(), [
    ['page-basic', 'Basic Parameters, Trading Parameters: "Trade Direction" needs a choice.'],
    [
      'ci-0-params',
      'Custom Indicators, Input Parameters (in order as defined in the indicator): Parameter 1 (Period) has no value, but a later one has.',
    ],
    [
      'sellEntryCond1',
      'Entry Conditions, SELL Entry Conditions, Condition 1: No condition has a timeframe. Tick at least one.',
    ],
    ['buyExit-operator1', 'Exit Conditions, BUY Exit Conditions, Condition 1: "Operator" needs a choice.'],
    [
      'buyHedgeTriggerLoss',
      'Auto Hedging, 🟢 BUY Hedge Configuration (triggers when SELL positions lose): "BUY Hedge Trigger Loss ($)" cannot be below 0.',
    ],
  ]);
  // An empty list is a choice: the indicator alone may decide.
  await page.evaluate(() => {
    document.querySelector('#sellEntryConditions')!.replaceChildren();
    window.setDir('BUY');
  });
  assert.equal((await faults()).length, 3);
});

/** What a field may hold, and what is wrong with it. The EA would trade another size or distance, or no limit at all. */
const FIELDS: [id: ControlId, value: string, fault?: string][] = [
  ['symbol', ' ', ': "Symbol" cannot be empty.'],
  ['lotSize', '', ': "Lot Size" cannot be empty.'],
  ['magicNumber', '12.5', '"Magic Number" needs a whole number up to 2147483647.'],
  ['buyStopLoss', '', '▲ BUY Trade Settings: "Stop Loss" cannot be empty.'],
  ['buyStopLoss', '-1600', '"Stop Loss" cannot be below 0.'],
  ['buyStopLoss', '1e30', '"Stop Loss" is too large.'],
  ['riskPerTradePct', '500', '"Risk Per Trade (%)" cannot be above 100.'],
  ['riskPerTradePct', '100'],
  ['macdFast', '-12', 'Indicators, MACD: "Fast" cannot be below 0.'],
  ['macdFast', ''],
  ['rsiPeriod', '-14'],
  ['maxDailyLossAmount', '0'],
  ['gridMaxFloatingLoss', '0'],
];
test('a field that cannot be traded is a fault, one that counts for nothing is none', async () => {
  const page = await openForms();
  const fault = (id: ControlId, value: string) =>
    page.evaluate(
      ([field, text]) => {
        const control = document.getElementById(field) as HTMLInputElement;
        const before = control.value;
        control.value = text;
        const { faults } = window.forms.readStrategy();
        control.value = before;
        return faults.map(({ field: { id }, text: words }) => ({ id, text: words }));
      },
      [id, value] as const,
    );
  for (const [id, value, expected] of FIELDS) {
    const [found, ...more] = await fault(id, value);
    assert.deepEqual([found?.id, more], [expected && id, []], `${id} = "${value}"`);
    assert.ok(found === undefined || found.text.endsWith(expected!), found?.text);
  }
  await page.evaluate(() => window.applyConfig({ basic: { useBuySL: false }, risk: { enableDailyLoss: true } }));
  assert.deepEqual(await fault('buyStopLoss', ''), []);
  assert.match((await fault('maxDailyLossAmount', '0'))[0]!.text, /"Max Daily Loss \(\$\)" needs an amount above 0\.$/);

  // A time without its minutes: the EA would close at the start value.
  const timeFaults = () => page.evaluate(() => window.forms.readStrategy().faults.map(({ brief }) => brief));
  await page.evaluate(() => window.showPage('page-time'));
  await page.press('#fridayCloseTime', 'ArrowRight');
  await page.keyboard.press('Delete');
  assert.deepEqual(await timeFaults(), []);
  await page.check('#closeFridayPositions');
  assert.deepEqual(await timeFaults(), ['"Close Time (Friday)" needs hours and minutes.']);
  await page.fill('#fridayCloseTime', '21:00');

  // Only percentages end at their fields' maximum.
  await page.evaluate(() =>
    window.applyConfig({
      basic: { sizingMode: 'fixed' },
      tradeManagement: { enableBreakEven: true },
      hedging: { enabled: true, exitEnabled: true, buyExitProfitPct: true },
      positions: { enableGrid: true },
      candle: { monitoring: true, partialEnabled: true },
    }),
  );
  for (const [id, value, end] of [
    ['partialClosePercent', '100'],
    ['b4-dd-thresh', '35'],
    ['b4-dd-thresh', '350', 100],
    ['sellHedgeLotSize', '500'],
    ['sellHedgeLotSize', '5000', 500],
    ['buyGridTier1TP1Pct', '150', 100],
    ['buyHedgeExitProfitPercentValue', '2500'],
    ['breakEvenBufferPts', '80'],
    ['riskPerTradePct', '500'],
  ] as const)
    assert.equal(
      (await fault(id as ControlId, value))[0]?.text.match(/cannot be above (\d+)\.$/)?.[1],
      end && String(end),
      `${id} = ${value}`,
    );

  const wording = async (id: string, value: string) => (await fault(id as ControlId, value))[0]?.text.split('" ')[1];
  assert.equal(await wording('maxDailyLossAmount', '1.000'), undefined);
  // As earlier versions stored "1.500,00"
  assert.equal(await wording('maxDailyLossAmount', '1.50000'), 'reads 1.5. Write 1500, or 1.5.');
  assert.equal(await wording('buyStopLoss', '1.674'), 'reads 1.674. Write 1674, or 1.67.');
  await page.evaluate(() => Object.defineProperty(navigator, 'language', { value: 'de' }));
  for (const [id, value, expected] of [
    ['buyStopLoss', '1.674', 'reads 1.674. Write 1674, or 1.67.'],
    ['maxDailyLossAmount', '1.000', 'reads 1. Write 1000, or 1.'],
    ['maxDailyLossAmount', '1.500000', 'reads 1.5. Write 1500000, or 1.5.'],
    ['lossAt25', '-1.500', 'reads -1.5. Write -1500, or -1.5.'],
    ['buyHedgeExitProfitPercentValue', '2.500', 'reads 2.5. Write 2500, or 2.5.'],
    // These have decimals, or no thousands.
    ['maxDailyLossAmount', '12.5'],
    ['lotSize', '1.000'],
    ['lotSize', '1.125'],
    ['buyHedgeExitProfitPercentValue', '1.125'],
    ['buyEntryOperand1', '150.250'],
    ['partialClosePercent', '50.000'],
  ] as const)
    assert.equal(await wording(id, value), expected, `${id} = ${value}`);

  const loaded = await page.evaluate(() => {
    const limit = document.querySelector<HTMLInputElement>('#maxDailyLossAmount')!;
    limit.value = '1.000';
    const file = window.exportConfig({ noDownload: true });
    limit.value = '1';
    window.applyConfig(file);
    return limit.value;
  });
  assert.equal(loaded, '1.000', 'a file does not make it 1');
});

test('a decimal comma is built as it was meant, and the message about it outlasts that of the build', async () => {
  const page = await reopenPage();
  await page.evaluate(() => window.setMode('custom'));
  await page.fill('#eaSlug', 'AB_1');
  await page.locator('#riskPerTradePct').selectText();
  await page.keyboard.type('1,5');
  // The press ends the typing.
  await page.click('button:visible >> text="Generate EA"');
  await toast(page, '✅ EA Generated!');
  assert.match((await page.textContent('#output'))!, /^input double RiskPerTradePct = 1\.5;/m);
  assert.equal(await page.textContent('#reading'), '"1,5" was read as 1.5');
});

test('a grid stop that its first target has passed is a fault', async () => {
  const page = await openForms();
  const faults = (tier: object, enabled = true) =>
    page.evaluate(
      (positions) => {
        window.applyConfig({ positions });
        return window.forms.readStrategy().faults.map(({ field, text }) => `${field.id}: ${text}`);
      },
      { enableGrid: enabled, sellTiers: [{ tp1: 500, tp1Pct: 50, ...tier }] },
    );
  assert.match(
    (await faults({ sl2: 500 })).join(),
    /^sellGridTier1SL2: Position & Grid, .* SELL Grid Configuration: "R1 SL2 \(points\)" has to lie before TP1, [^:]*$/,
  );
  for (const tier of [{ sl2: 499 }, { sl2: 500, tp1: 0 }, { sl2: 500, tp1Pct: 100 }])
    assert.deepEqual(await faults(tier), [], JSON.stringify(tier));
  assert.deepEqual(await faults({ sl2: 500 }, false), []);
});
