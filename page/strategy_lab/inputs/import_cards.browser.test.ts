import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { samplePrices, textExport } from '../../../tools/service/sample_prices';
import { reopenPage } from '../../../tools/testing/browser';

const readFrom = (page: Page) => (engine: string) => page.evaluate((id) => window.pyeImportIT(id) as any, engine);

test('a run gets what the card of its own engine shows', async () => {
  const page = await reopenPage();
  const read = readFrom(page);
  const untouched = await Promise.all(['v3', 'v4', 'v5', 'v6', 'v7'].map(read));
  assert.deepEqual(
    untouched.map(({ count, notes }) => [count, notes.length]),
    [
      [74, 0],
      [130, 1],
      [67, 0],
      [0, 1],
      [0, 1],
    ],
  );
  await page.evaluate(() => {
    const cardOf = (style: string) => document.querySelector(`[data-it-card2="${style}"]`)!;
    const control = (style: string, name: string) =>
      cardOf(style).querySelector<HTMLInputElement>(`[data-eng-input="${name}"]`)!;
    control('v3', 'Inp_V3_RK_RiskPct').value = '1.5';
    control('v3', 'Inp_V3_RK_MinSL_ATR').value = '';
    control('v3', 'UseTrailingStop').classList.toggle('on');
    control('v3', 'Inp_V3_BRK_Virtual').click();
    control('v3', 'Inp_V3_BRK_HoldSec').value = '5';
    control('v4', 'Inp_V3_MTF_CandleConfirm').click();
    control('v4', 'Inp_V3_EN_MaxSpread').value = '30';
    control('v4', 'Cohort_PerTrade_BufferSize').value = '30';
    control('v4', 'Inp_XG_M30').classList.toggle('on');
    control('v4', 'Inp_MTF_SL_M15').value = '3';
    control('v4', 'Inp_MTF_RR_H1').remove();
    control('v4', 'Inp_XG_H1').remove();
    cardOf('v5').remove();
  });
  const [v3, v4, v5] = await Promise.all(['v3', 'v4', 'v5'].map(read));
  assert.deepEqual([v3.params.risk_pct, v3.params.rk_min_sl_atr, v3.params.use_trailing_stop], [1.5, '', 1]);
  assert.deepEqual([v3.params.brk_pre_sec, v3.notes], [0, []], 'session protection is off');
  assert.deepEqual(
    [v4.params.risk_pct, v4.params.tf_sl, v4.count],
    [0.75, { M5: 2, M15: 3, M30: 0.8, H1: 0.8, H4: 0.8 }, 128],
  );
  assert.deepEqual([v4.params.xg_enable, Object.keys(v4.params.xg_rules)], [1, ['M5', 'M15']]);
  assert.match(v4.notes[0], /^v4: 2 mapped .* defaults for them: Inp_MTF_RR_H1, Inp_XG_H1$/);
  assert.equal(
    v4.notes[2],
    'v4: the Lab cannot test these settings, and ran without your changes to them: Largest spread, 0 = any (Inp_V3_EN_MaxSpread), Ask for a candle pattern (Inp_V3_MTF_CandleConfirm).',
  );
  assert.deepEqual([v5.count, v5.params], [0, {}]);
  assert.match(v5.notes[0], /^v5 card not found/);
});

test('the cards start with the values of the engines; emptied fields are named as the card names them', async () => {
  const page = await reopenPage();
  const [v4, v5] = await Promise.all(['v4', 'v5'].map(readFrom(page)));
  await page.evaluate(() => window.pyeInit());
  const differences = await page.evaluate(
    (settings) =>
      window.PYE.runtime!.runPython(`
import json
from py_engine.engines import ENGINE_VERSIONS
', '.join(
    name + '.' + key
    for name, settings in json.loads('''${settings}''').items()
    for key, value in ENGINE_VERSIONS[name](settings).p.items()
    if value != ENGINE_VERSIONS[name].DEFAULTS[key]
)`),
    JSON.stringify({ v4: v4.params, v5: v5.params }),
  );
  assert.equal(differences, '');

  await page.evaluate(() => {
    window.go('it');
    window.itSetStyle('v5');
  });
  await page.locator('#itV5Card2 [data-eng-input="BuySL_Width"]').fill('');
  await page.locator('#itV5Card2 [data-eng-input="M5_MACD_Fast"]').fill('');
  await page.evaluate(() => window.itGoStrategyLab());
  const prices = {
    name: 'XAUUSD_M1_2026.csv',
    mimeType: 'text/csv',
    buffer: Buffer.from(textExport(samplePrices(500))),
  };
  await page.setInputFiles('#pyeCsv', prices);
  const failed = async () => {
    await page.click('#pyeBtnBacktest');
    await page.waitForFunction(() => !window.PYE.busy);
    return page.textContent('#pyeStatus');
  };
  const [buyStop, fast] = ['Buy stop (BuySL_Width)', 'Fast average (M5_MACD_Fast)'];
  assert.equal(await failed(), `Error: These settings need a number: ${fast}, ${buyStop}.`);
  await page.fill('#pyeParams', '{"BuySL_Width": 30, "M5_MACD_Fast": ""}');
  assert.equal(await failed(), 'Error: These settings need a number: M5_MACD_Fast.', 'the words of the JSON box');
});
