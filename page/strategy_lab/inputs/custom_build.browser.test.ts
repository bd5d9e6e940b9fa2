import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { samplePrices, textExport } from '../../../tools/service/sample_prices';
import { openPage } from '../../../tools/testing/browser';

const prices = (name: string) => ({
  name,
  mimeType: 'text/csv',
  buffer: Buffer.from(textExport(samplePrices(6000))),
});
const preset = (text: string) => ({ name: 'live.set', mimeType: '', buffer: Buffer.from(`\ufeff${text}`, 'utf16le') });

/** From the forms into the Lab, as a trader goes. */
async function openLab(prepare: () => void = () => {}): Promise<Page> {
  const page = await openPage();
  await page.evaluate(() => window.go('generator'));
  await page.evaluate(prepare);
  await page.click('#tbLabBtn');
  assert.equal(await page.inputValue('#pyeEngine'), 'custom');
  return page;
}

async function run(page: Page, button: string): Promise<string | null> {
  await page.click(`#pyeCard button:text-is("${button}")`);
  await page.waitForFunction(() => !window.PYE.busy);
  return page.textContent('#pyeStatus');
}
const last = (page: Page) => page.evaluate(() => window.PYE_LAST! as any);
const forms = (page: Page) =>
  page.evaluate(() => JSON.stringify({ ...window.exportConfig({ noDownload: true }), timestamp: 0 }));

/** Each value by its path, with its type. */
function kinds(value: unknown, path = ''): string[] {
  if (value === null || typeof value !== 'object' || Array.isArray(value))
    return [`${path}: ${Array.isArray(value) ? 'list' : typeof value}`];
  return Object.entries(value).flatMap(([key, field]) => kinds(field, path ? `${path}.${key}` : key));
}

/** What only presets, the JSON box and other engines set. */
const LEFT_TO_THE_ENGINE =
  /^(risk(Basis|Atr)|signalHeartbeat|minHold|pendingEntry|tradeManagement\.(maeAbort|staleExit|sentrel)|indParams)/;

test('the forms are tested as they stand, with a preset over them, and optimised', async () => {
  const page = await openLab();
  await page.click('#pyeInitBtn');
  await page.waitForFunction(() => window.PYE.runtime && !window.PYE.busy);
  await page.setInputFiles('#pyeCsv', prices('XAUUSD_M1_2026.csv'));
  const before = await forms(page);
  assert.match((await run(page, 'Run Backtest'))!, /complete — [1-9]\d* trades\. \(Custom Build import: 67 inputs\)/);
  await page.waitForSelector('#anl-page-overview.active');
  await page.click('#tbLabBtn');
  const { config } = (await last(page)).params_sent;
  const defaults = await page.evaluate(() =>
    window.PYE.runtime!.runPython(
      'import json; from py_engine.engines.custom.defaults import CB_DEFAULTS; json.dumps(CB_DEFAULTS)',
    ),
  );
  const without = (paths: string[]) => paths.filter((path) => !LEFT_TO_THE_ENGINE.test(path)).sort();
  assert.deepEqual(without(kinds(config)), without(kinds(JSON.parse(String(defaults)))));
  assert.deepEqual([config.lot, config.buySL, config.indParams.ichimoku.drawn], [0.8, 1600, true]);

  await page.setInputFiles('#pyeSetFile', preset('BuyStopLoss=900\r\nLotSize=0.8\r\nUseBreakEven=no\r\nOther=1'));
  await page.waitForSelector('.lab-overlay.tone-amber');
  assert.match(
    (await page.textContent('.lab-overlay'))!,
    /live\.set — 2 input\(s\).*BuyStopLoss = 900 · LotSize = 0\.8.*\(not a bool: no\).*1 key\(s\)/s,
  );
  assert.match((await run(page, 'Optimise'))!, /^Error: Nothing to optimise/);
  await page.fill('#pyeParams', '{"buyTP": [100, 300], "tradeManagement": [{"breakEven": {"enabled": true}}]}');
  assert.match((await run(page, 'Optimise'))!, /^Optimisation complete — 2 combinations/);
  const { result, set_overlay } = await last(page);
  assert.notEqual(result.results[0].net_profit, result.results[1].net_profit);
  assert.deepEqual([result.engine_config_base.buySL, result.engine_config_base.buyTP], [900, 100]);
  assert.equal(result.engine_config_base.tradeManagement.breakEven.activatePts, 80);
  assert.deepEqual(
    [set_overlay.file, set_overlay.applied[0], set_overlay.unmapped],
    ['live.set', { input: 'BuyStopLoss', path: 'buySL', from: 1600, to: 900, changed: true }, ['Other']],
  );
  assert.equal(await forms(page), before);
});
