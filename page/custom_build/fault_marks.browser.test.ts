import assert from 'node:assert/strict';
import { test } from 'node:test';
import { openPage } from '../../tools/testing/browser';

test('a refused generation tells all faults at once, marks them, and leads to the first that is left', async () => {
  const page = await openPage();
  const alerts: string[] = [];
  page.on('dialog', async (dialog) => {
    alerts.push(dialog.message());
    await dialog.accept();
  });
  const sentences = () => page.locator('.field-error[id^=fault]').allTextContents();
  /** Presses the button and gives the page that it leads to, with the field that has the focus. */
  const generate = async () => {
    await page.click('.section-actions >> text="Generate EA"');
    return page.evaluate(() => {
      const { id, className, ariaInvalid } = document.activeElement as HTMLElement;
      return [document.querySelector('.ps.active')?.id, id || className.split(' ').pop(), ariaInvalid];
    });
  };
  await page.evaluate(() => {
    window.applyConfig({
      basic: { symbol: 'XAUUSD' },
      hedging: { enabled: true, method: 'indicators', buyTriggerLoss: -100 },
    });
    const set = (selector: string, value: string) => {
      document.querySelector<HTMLInputElement>(selector)!.value = value;
    };
    document.querySelector<HTMLInputElement>('#ci-0-enabled')!.click();
    set('#ci-0-name', 'Trend');
    set('.ci-param-value', 'MY_MODE');
    set('#buyEntryOperand1', '');
    window.addAdvCondition('buyExit');
    set('.buyExit-adv-type', 'compartment');
    document.querySelector<HTMLInputElement>('#buyExitAdvCond1 [value=D1]')!.click();
    // Neither a condition without a timeframe nor a protection that is off matters.
    window.addCondition('sellExit');
    document.querySelector<HTMLInputElement>('#sellExitCond2 [value=M5]')!.click();
    set('#sellExitOperand2', '');
    set('#maxDailyLossAmount', '-5');
    window.go('analyser');
  });

  assert.deepEqual(await generate(), ['page-basic', 'eaSlug', 'true']);
  const told = [
    'EA Slug is required.',
    'Parameter 1 is "MY_MODE", which is neither a number nor a name that MQL5 has, such as PRICE_CLOSE or clrRed.',
    '"Value" needs a number.',
    '"D1" is no timeframe of the engine\'s market view, which has M5, M15, M30, H1, H4.',
    '"BUY Hedge Trigger Loss ($)" cannot be below 0.',
  ];
  assert.deepEqual(await sentences(), told);
  assert.equal(alerts.length, 1);
  for (const words of told) assert.ok(alerts[0]!.includes(words), words);
  assert.equal(await page.locator('[aria-invalid="true"]').count(), told.length);

  // Each mark goes as its field is mended, and the next generation leads to the next page.
  await page.keyboard.type('AB-1');
  assert.equal((await sentences())[0], 'EA Slug contains invalid characters.');
  await page.fill('#eaSlug', 'AB_1');
  assert.deepEqual(await sentences(), told.slice(1));
  assert.deepEqual(await generate(), ['page-custom-indicators', 'ci-param-value', 'true']);
  await page.keyboard.press('Control+A');
  await page.keyboard.type('3');
  assert.deepEqual(await generate(), ['page-entry', 'buyEntryOperand1', 'true']);
  // Another comparison brings another field.
  await page.selectOption('#buyEntry-comparetype1', 'previous');
  assert.deepEqual(await sentences(), told.slice(3));
  assert.deepEqual(await generate(), ['page-exit', 'buyExit-adv-timeframe-check', 'true']);
  await page.keyboard.press('Space');
  // Hedging by indicators uses the figures of the fixed losses.
  assert.deepEqual(await generate(), ['page-hedging', 'buyHedgeTriggerLoss', 'true']);
  await page.fill('#buyHedgeTriggerLoss', '100');
  assert.deepEqual(await sentences(), []);
  assert.ok(await page.isVisible('#buyHedgeTriggerLoss'));
  await generate();
  assert.ok(await page.isVisible('#outputModal'));
  assert.equal(await page.locator('[aria-invalid="true"]').count(), 0);
});

test('the fault of a closing time without minutes leaves its tick box beside the field', async () => {
  const page = await openPage();
  await page.evaluate(() => {
    window.applyConfig({ basic: { eaSlug: 'AB_1', symbol: 'XAUUSD' } });
    window.go('generator');
    window.showPage('page-time');
  });
  await page.check('#closeFridayPositions');
  await page.press('#fridayCloseTime', 'ArrowRight');
  await page.keyboard.press('Delete');
  await page.click('.section-actions >> text="Generate EA"');
  await page.locator('.friday .field-error').waitFor();
  // At once, since the page may still be scrolling.
  const [tick, field] = await page
    .locator('.friday > .tick, #fridayCloseTime')
    .evaluateAll((places) => places.map((place) => place.getBoundingClientRect().top));
  assert.equal(tick, field);
});
