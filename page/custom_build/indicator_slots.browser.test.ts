import assert from 'node:assert/strict';
import { test } from 'node:test';
import { openForms } from '../strategy/testing/open_forms';

const SOURCE = `#property indicator_buffers 3
#property indicator_label2 "<b>Trend</b>"
input int Period = 14;
enum Trend { UP = 1, DOWN };
input ENUM_MA_METHOD Method = MODE_SMA;
input Trend Way = Trend::DOWN;
input string Note = "a \\"quoted\\" <i>text</i>";
`;
const DEFAULTS = {
  tf: 'PERIOD_H1',
  bufIdx: 0,
  buf2Idx: 1,
  shift: 0,
  buyLevel: 0,
  sellLevel: 0,
  role: 'entry_and_exit',
};

test('a chosen source fills a slot with its names, buffers and inputs', async () => {
  const page = await openForms();
  await page.evaluate(() => {
    window.go('generator');
    window.showPage('page-custom-indicators');
    window.ciLoadParsedIntoSlot(0);
  });
  const config = () => page.evaluate(() => window.forms.readStrategy().strategy.ciSlots);
  assert.deepEqual(await config(), [], 'nothing was parsed yet');

  const buffer = Buffer.from(`\uFEFF${SOURCE}`, 'utf16le');
  await page.setInputFiles('#ci-file-input', { name: 'Super Trend.mq5', mimeType: 'text/plain', buffer });
  await page.waitForSelector('#ci-parsed');
  const output = (await page.innerText('#ci-parse-output')).replace(/\s+/g, ' ');
  assert.match(
    output,
    /^File: Super Trend Indicator Buffers: 3 Buffer Labels: Buffer\[0\]: unnamed, Buffer\[1\]: <b>Trend<\/b> Input Parameters \(4\): int Period = 14 ENUM_MA_METHOD/,
  );

  const expert = { name: 'Grid.mq5', mimeType: 'text/plain', buffer: Buffer.from('void OnTick() {}') };
  await page.setInputFiles('#ci-file-input', expert);
  await page.getByText('Grid.mq5 is an Expert Advisor.').waitFor();

  // What was read before it is still there.
  await page.click('button:has-text("Load into Slot 2")');
  await page.evaluate(() => window.ciLoadParsedIntoSlot(0));
  const name = 'Super Trend';
  const common = { ...DEFAULTS, name, label: name, totalBufs: 3 };
  assert.deepEqual(await config(), [
    {
      ...common,
      buyCond: 'above_level',
      sellCond: 'below_level',
      params: [
        { name: 'Period', type: 'int', value: '14' },
        { name: 'Method', type: 'int', value: 'MODE_SMA' },
        { name: 'Way', type: 'int', value: '2' },
        { name: 'Note', type: 'string', value: '"a \\"quoted\\" <i>text</i>"' },
      ],
    },
    { ...common, buyCond: 'above_zero', sellCond: 'below_zero', params: [] },
  ]);
  assert.ok(await page.isVisible('#ci-0-body'));
  assert.match((await page.textContent('#toast'))!, /^✅ Super Trend loaded into Slot 1 —/);

  // A condition without a level greys the level; a removed row takes its value along.
  await page.selectOption('#ci-0-buy-cond', 'rising');
  assert.equal(await page.locator('#ci-0-buy-level').evaluate((level) => getComputedStyle(level).opacity), '0.4');
  await page.click('.ci-param:first-child .btn');
  await page.fill('.ci-param:last-child .ci-param-name', '');
  assert.deepEqual(
    (await config())[0]!.params.map((param) => param.name),
    ['Method', 'Way', 'param'],
  );
});
