import assert from 'node:assert/strict';
import { test } from 'node:test';
import { samplePrices, textExport } from '../../tools/service/sample_prices';
import { SETTLED } from '../../tools/testing/browser';
import { install } from '../../tools/testing/host';

// Here, since it is Electron's browser that locks the year where all days are of one.
test('the days of a backtest are those that were typed, with prices of a single year or none', async () => {
  const page = await install().start().page();
  await page.evaluate((storage) => Object.assign(localStorage, storage), SETTLED);
  await page.reload();
  await page.evaluate(() => window.itGoStrategyLab());
  const typed = async (field: string, day: string) => {
    await page.focus(field);
    await page.keyboard.type(day);
    return page.inputValue(field);
  };
  assert.equal(await typed('#pyeFrom', '2025-12-31'), '2025-12-31');
  const buffer = Buffer.from(textExport(samplePrices(60_000)));
  await page.setInputFiles('#pyeCsv', { name: 'XAUUSD_M1.csv', mimeType: 'text/csv', buffer });
  await page.waitForFunction(() => document.querySelector<HTMLInputElement>('#pyeFrom')!.value === '2026-01-02');
  assert.equal(await typed('#pyeTo', '2026-01-15'), '2026-01-15');
});
