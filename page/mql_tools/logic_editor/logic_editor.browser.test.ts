import assert from 'node:assert/strict';
import { readFileSync } from 'node:fs';
import { before, test } from 'node:test';
import type { Page } from 'playwright-core';
import { reopenPage } from '../../../tools/testing/browser';

const generated = readFileSync('page/ea_codegen/reviewed/everything_on.mq5', 'utf8');
const gated = `input int MaxBuyPositions = 3; // <b>"Most"</b>
input string BlockedHoursStr = "0";
input double HedgeLossAmount = 0;
int OnInit() { int _bh[]={0}; int _bd[]={1,5}; return 0; }`;

let page: Page;
before(async () => {
  page = await reopenPage();
  await page.evaluate(() => {
    window.go('generator');
    window.showPage('page-analyser');
    window.anlSwitchTab(2);
  });
});

const analyse = (source: string) =>
  page.evaluate((text) => {
    document.querySelector<HTMLTextAreaElement>('#anlManualCode')!.value = text;
    window.runAnalysis();
  }, source);

const value = (key: string) => page.inputValue(`#le-${key}`);
const status = () => page.textContent('#le-status');
const click = (name: string) => page.click(`#logicEditor .btn:has-text("${name}")`);
const tab = (name: string) => page.click(`#logicEditor .tab:has-text("${name}")`);

test('every fill starts anew, and what nobody edited is no change', async () => {
  await analyse(generated);
  assert.deepEqual(
    [await value('buySL'), await value('hedgeMethod'), await value('symbol'), await status()],
    ['1600', 'fixedLoss', 'XAUUSD', `Loaded from source — ${generated.trim().split('\n').length} lines`],
  );
  assert.ok(await page.isDisabled('#le-day-5'), 'the source has no day filter');
  assert.match((await page.textContent('[data-le=day] .remark'))!, /no day filter/);
  await click('Download');
  assert.equal(await status(), 'No changes to apply');
  await analyse(gated);
  assert.ok(await page.isEnabled('#le-day-5'));
  assert.deepEqual([await value('buySL'), await value('hedgeMethod'), await value('symbol')], ['', '', '']);
  assert.deepEqual([await value('blockHours'), await value('hedgeTrigger')], ['0', '']);
  assert.deepEqual([await page.isChecked('#le-day-5'), await page.isChecked('#le-day-2')], [true, false]);
  await click('Preview');
  assert.equal(await status(), '0 line(s) changed');
  assert.match((await page.textContent('#le-diffLines'))!, /No changes detected/);
});

test('edits on several tabs are shown and downloaded, what the source cannot take is marked', async () => {
  await analyse(gated);
  await page.fill('#le-maxBuy', '4');
  assert.equal(await value('riskMaxBuy'), '4');
  await tab('Time');
  await page.check('#le-day-2');
  await click('Preview');
  assert.equal(await status(), '2 line(s) changed');
  assert.deepEqual(await page.locator('#le-diffLines ins').allTextContents(), [
    'input int MaxBuyPositions = 4;  // Logic Editor; // <b>"Most"</b>',
    'int OnInit() { int _bh[]={0}; int _bd[]={1,2,5}; return 0; }',
  ]);

  await page.fill('#le-blockHours', '25');
  const [download] = await Promise.all([page.waitForEvent('download'), click('Download')]);
  assert.match(download.suggestedFilename(), /^EA_LogicEdited_\d{4}-\d\d-\d\d_\d\d_\d\d_\d\d\.mq5$/);
  const saved = readFileSync(await download.path(), 'utf8');
  assert.match(saved, /^\uFEFF\/\/\+-+\+\n.*LOGIC EDITOR/);
  assert.ok(saved.includes('MaxBuyPositions = 4;') && saved.includes('int _bh[]={0}; int _bd[]={1,2,5}'));
  assert.match((await status())!, /^Downloaded: .* — without the values marked in red$/);
  assert.equal(await page.getAttribute('#le-blockHours', 'aria-invalid'), 'true');

  await click('Reset');
  assert.deepEqual([await value('blockHours'), await status()], ['0', 'Reset to original values']);
});
