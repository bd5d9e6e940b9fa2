import assert from 'node:assert/strict';
import { test } from 'node:test';
import { samplePrices, textExport } from '../../tools/service/sample_prices';
import { SETTLED } from '../../tools/testing/browser';
import { install } from '../../tools/testing/host';

// Here, since it is Electron's browser that locks the year where all days are of one.
test('the days of a backtest are those that were typed, with prices of several years, a single one or none', async () => {
  const page = await install().start().page();
  await page.evaluate((storage) => Object.assign(localStorage, storage), SETTLED);
  await page.reload();
  await page.evaluate(() => window.itGoStrategyLab());
  const typed = async (field: string, day: string) => {
    await page.focus(field);
    await page.keyboard.type(day);
    await page.locator(field).blur();
    return page.inputValue(field);
  };
  assert.equal(await typed('#pyeFrom', '2025-12-31'), '2025-12-31');
  const bars = samplePrices(60_000);
  for (const year of [2026, 2022]) {
    // The first half of the prices is of that year.
    const earlier = (2026 - year) * 365.25 * 86_400;
    const prices = bars.map((bar, at) => (at < 30_000 ? { ...bar, time: bar.time - earlier } : bar));
    const buffer = Buffer.from(textExport(prices));
    await page.setInputFiles('#pyeCsv', { name: 'XAUUSD_M1.csv', mimeType: 'text/csv', buffer });
    const isRead = (day: string) => document.querySelector<HTMLInputElement>('#pyeFrom')!.value === day;
    await page.waitForFunction(isRead, `${year}-01-02`);
    assert.equal(await typed('#pyeTo', `${year}-01-15`), `${year}-01-15`);
    assert.equal(await page.locator('#pyeTo:invalid').count(), 0);
  }
});
