import assert from 'node:assert/strict';
import { before, test } from 'node:test';
import type { Page } from 'playwright-core';
import { openPage } from '../../tools/testing/browser';
import type { Style } from './engine_styles';

let page: Page;
before(async () => {
  page = await openPage({ size: { width: 1024, height: 700 } });
  await page.evaluate(() => window.setMode('it'));
});

const startWith = (style: Style) =>
  page.evaluate((chosen) => {
    window.resetEngineConfig();
    window.itSetStyle(chosen);
  }, style);
const card = () => page.locator('[data-it-card2]:not([hidden])');
const control = (name: string) => card().locator(`[data-eng-input="${name}"]`);
const tip = (name: string) => control(name).getAttribute('title');
const jump = (name: string) => card().getByRole('link', { name });

test('a field tells its start value once it was changed, and its section counts it', async () => {
  await startWith('v7');
  await control('Bk2_BuySL').fill('900');
  await control('Bk3_PosPerSide').fill('');
  await control('Bk1_Sentrel_TrailTF').selectOption({ label: 'H1' });
  await control('Bk5_MaxHoldOn').click();
  assert.equal(await tip('Bk2_BuySL'), 'Bk2_BuySL\nStart value: 837.');
  assert.equal(await tip('Bk3_PosPerSide'), 'Bk3_PosPerSide\nEmpty: the preset says 0.\nStart value: 2.');
  assert.equal(await control('Bk3_PosPerSide').getAttribute('aria-invalid'), 'true');
  assert.equal(await tip('Bk1_Sentrel_TrailTF'), 'Bk1_Sentrel_TrailTF\nStart value: M5.');
  assert.equal(await tip('Bk5_MaxHoldOn'), 'Bk5_MaxHoldOn\nStart value: off.');
  const count = jump('per-book controls').locator('.count');
  assert.equal(await count.textContent(), '3 changed');
  await startWith('v7');
  assert.equal(await tip('Bk2_BuySL'), null);
  assert.equal(await count.textContent(), '');
});

test('what has no effect at present is dimmed, says why and can still be set', async () => {
  const cases: [Style, idle: string, why: string, change: string, value?: string][] = [
    ['v3', 'Inp_TrailAct_K', '“Trailing stop” is on and “Distances in” is “ATR / stop-scaled”', 'UseTrailingStop'],
    ['v3', 'Inp_V3_MAEBoxN', '“At any time, close at a loss of” is above 0', 'Inp_V3_MAEAbortFrac', '0.5'],
    ['v4', 'Inp_XB_SQZ_BoxN', 'is on, and “XB slot on M5” is on or “XB slot on M15” is on', 'Inp_XB_M15_Enable'],
    ['v5', 'FixedLotSize', '“Risk per trade” is 0 or “Buy stop” is 0', 'RiskPercent', '0'],
    ['v5', 'RiskRefEquity', '“Risk per trade” is 0 or “Buy stop” is 0', 'BuySL_Width', '0'],
    ['v6p', 'Bk2_Sentrel_Mult', '“Trail by” is “2 Chand” or “Trail by” is “3 Swing”', 'Bk2_Sentrel_TrailMode', '2'],
    ['v7', 'LotSize', 'for books whose risk percent is 0', 'Bk4_RiskPct', '0'],
    ['v7', 'Bk1_BEOn', '“Sentrel” is off', 'Bk1_Sentrel_On'],
    ['v7', 'Bk6_BEOn', '“Break-even at a gain of” is below “Sell target”', 'Bk6_BEArm', '2000'],
  ];
  for (const [style, idle, why, change, value] of cases) {
    await startWith(style);
    assert.ok((await tip(idle))?.includes(why), `${idle}: ${await tip(idle)}`);
    assert.ok(await control(idle).isEnabled());
    if (value === undefined) await control(change).click();
    else if (await control(change).evaluate((field) => field.matches('select')))
      await control(change).selectOption(value);
    else await control(change).fill(value);
    assert.equal(await tip(idle), null, idle);
  }
});

test('v4: a book that is off is dimmed but for what its slot and the votes of others use', async () => {
  await startWith('v4');
  const idle = () =>
    card()
      .getByRole('group', { name: 'M5', exact: true })
      .locator('.idle')
      .evaluateAll((controls) => controls.map((control) => control.dataset.engInput!.split('_')[2]));
  assert.deepEqual(await idle(), []);
  await control('Inp_MTF_En_M5').click();
  assert.deepEqual(await idle(), ['ADX', 'SL', 'RR', 'DIF', 'HTFDI', 'BBC', 'ASV'], 'M30 asks for its vote');
  await control('Inp_MTF_En_M30').click();
  assert.deepEqual(await idle(), ['Arch', 'ADX', 'SL', 'RR', 'DIF', 'HTFDI', 'BBC', 'ASV']);
  await control('Inp_XB_M5_Enable').click();
  assert.deepEqual(await idle(), ['Arch', 'ADX']);
  await control('Inp_MTF_ASV_M5').click();
  assert.deepEqual(await idle(), ['ADX']);
});

test('what is switched on but cannot act is "not armed", and leads to the field to change', async () => {
  const shown = () => card().getByText('not armed').filter({ visible: true }).count();
  await startWith('v5');
  assert.equal(await shown(), 1);
  await card().getByRole('button', { name: '“Close at a loss above”' }).click();
  assert.ok(await control('MaxHoldLossWidth').evaluate((field) => field === document.activeElement));
  for (const [name, value, marks] of [
    ['MaxHoldLossWidth', '37.5', 1],
    ['MaxHoldLossWidth', '37', 0],
    ['BuySL_Width', '20', 1],
    ['SellSL_Width', '0', 0],
  ] as const) {
    await control(name).fill(value);
    assert.equal(await shown(), marks, `${name} ${value}`);
  }
  await startWith('v5');
  await control('UseMaxHold').click();
  assert.equal(await shown(), 0);

  await startWith('v3');
  assert.equal(await shown(), 3);
  await control('Inp_GOV_HaltPct').fill('15');
  assert.equal(await shown(), 2);
  await control('Inp_GOV_HaltPct').fill('14');
  await control('Inp_GOV_ReducePct').fill('5');
  assert.equal(await shown(), 0);
});

test('a setting stands on the same line in all books', async () => {
  const lines: [Style, string[]][] = [
    ['v4', ['M5', 'M15', 'M30', 'H1', 'H4'].map((tf) => `Inp_MTF_RR_${tf}`)],
    ['v6p', ['Bk1_Sentrel_TrailArmFrac', 'Bk4_Sentrel_TrailArmFrac', 'SMirror_S4TrailArmFrac']],
    ['v6p', ['Bk1_SellTP', 'SMirror_TP']],
    ['v7', ['Bk1_BEOffset', 'Bk4_BEOffset', 'Bk6_BEOffset']],
    ['v7', ['Bk1_SellSL', 'Bk6_SellSL', 'SMirror_SL']],
  ];
  for (const [style, names] of lines) {
    await startWith(style);
    const tops = await Promise.all(names.map(async (name) => (await control(name).boundingBox())?.y));
    assert.equal(new Set(tops).size, 1, `${names}: ${tops}`);
  }
});

test('the list of sections is one stop with arrow keys, and the focus never lands below a row that stays', async () => {
  await startWith('v7');
  await jump('account & sizing').focus();
  await page.keyboard.press('End');
  await page.keyboard.press('Enter');
  const focused = () => page.evaluate(() => document.activeElement?.id);
  assert.equal(await focused(), 'v7-per-book-controls');
  const name = () => page.evaluate(() => (document.activeElement as HTMLElement).dataset.engInput);
  await control('Bk4_PosPerSide').focus();
  const covered: unknown[] = [];
  for (let press = 0; press < 40; press++) {
    await page.keyboard.press('Shift+Tab');
    const free = await page.evaluate(() => {
      const { x, top } = document.activeElement!.getBoundingClientRect();
      return document.elementFromPoint(x + 9, top + 2) === document.activeElement;
    });
    if (!free) covered.push(await name());
  }
  assert.deepEqual(covered, []);
});
