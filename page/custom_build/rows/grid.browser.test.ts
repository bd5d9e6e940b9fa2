import assert from 'node:assert/strict';
import { test } from 'node:test';
import { openForms } from '../../strategy/testing/open_forms';

test('grid rows keep their own values through adding, removing and renumbering', async () => {
  const page = await openForms();
  await page.evaluate(() => {
    window.go('generator');
    window.showPage('page-positions');
  });
  await page.check('#enableGridTrading');
  const tiers = () =>
    page.evaluate(() => window.forms.readStrategy().strategy.positionManagement.gridTrading.buyGrid.tiers);
  const set = (field: string, value: string) => page.fill(`#buyGridTier${field}`, value);
  const start = { count: 4, tp1: 500, sl1: 0, tp2: 1000, sl2: 0, tp1Pct: 50, tp2Pct: 50 };
  assert.deepEqual(await tiers(), [
    { ...start, spacing: 30, lotSize: 0.8 },
    { ...start, spacing: 40, lotSize: 0.4 },
    { ...start, spacing: 50, lotSize: 0.2 },
  ]);

  // The third row becomes the second, with its own split, and the next one is the third.
  await set('3TP1Pct', '70');
  const remarks = () => page.locator('#page-positions .remarks .remark').allTextContents();
  const bare = (levels: string, size: string) => `${levels} open without a stop: up to ${size} lots a side.`;
  assert.deepEqual(await remarks(), [bare('BUY grid levels and SELL grid levels', '12 positions, 5.6')]);
  await page.click('#buyGridRow2 button');
  assert.deepEqual(await remarks(), [
    bare('BUY grid levels', '8 positions, 4'),
    bare('SELL grid levels', '12 positions, 5.6'),
  ]);
  assert.equal(await page.evaluate(() => document.activeElement!.parentElement!.id), 'buyGridRow2');
  assert.deepEqual(await page.locator('#buyGridRows .grid-label').allTextContents(), ['R1', 'R2']);
  assert.deepEqual(
    (await tiers()).map(({ spacing, tp1Pct, tp2Pct }) => [spacing, tp1Pct, tp2Pct]),
    [
      [30, 50, 50],
      [50, 70, 30],
    ],
  );
  await page.click('button:has-text("Add BUY Grid Row")');
  assert.equal(await page.inputValue('#buyGridTier3Spacing'), '50');
  assert.equal(await page.inputValue('#buyGridTier3LotSize'), '0.27');

  // All at TP1: nothing is left for TP2, whatever its boxes hold.
  await set('2TP1Pct', '100');
  assert.equal(await page.locator('#buyGridTier2TP2').isDisabled(), true);
  assert.equal(await page.locator('#buyGridTier1TP2').isDisabled(), false);
  assert.deepEqual((await tiers())[1], { ...start, spacing: 50, lotSize: 0.2, tp2: 0, tp1Pct: 100, tp2Pct: 0 });

  // How odd figures are read
  await set('2TP1Pct', '');
  assert.equal(await page.inputValue('#buyGridTier2TP2Pct'), '50');
  await set('1Count', '3.7');
  await set('1Spacing', '0');
  await set('1LotSize', '');
  await set('3Count', '0');
  assert.deepEqual(
    (await tiers()).map(({ count, spacing, lotSize, tp1Pct, tp2Pct }) => [count, spacing, lotSize, tp1Pct, tp2Pct]),
    [
      [3, 30, 0.1, 50, 50],
      [4, 50, 0.2, 50, 50],
    ],
  );

  await page.selectOption('#buyGridSpacingMethod', 'usd');
  assert.equal(await page.getAttribute('#buyGridTier2Spacing', 'title'), 'USD');
  await set('1Count', '4.7e1');
  assert.match((await page.textContent('#buyGridTooMany'))!, /51 positions/);

  // The last row stays.
  await page.click('#buyGridRow3 button');
  await page.click('#buyGridRow2 button');
  await page.click('#buyGridRow1 button');
  assert.equal(await page.textContent('#toast'), '⚠️ At least one row is required');
  assert.equal((await tiers()).length, 1);
});
