import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { samplePrices, textExport } from '../../../tools/service/sample_prices';
import { reopenPage } from '../../../tools/testing/browser';
import { INDICATORS } from '../../strategy/indicators';
import { backtest } from '../testing/sample_runs';

const prices = (name: string) => ({
  name,
  mimeType: 'text/csv',
  buffer: Buffer.from(textExport(samplePrices(6000))),
});
const preset = (text: string) => ({ name: 'live.set', mimeType: '', buffer: Buffer.from(`\ufeff${text}`, 'utf16le') });

/** From the forms into the Lab, as a trader goes. */
async function openLab(prepare: () => void = () => {}): Promise<Page> {
  const page = await reopenPage();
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

const DEFAULTS = `
import json
from py_engine.engines.custom import CB_DEFAULTS, IND_PARAM_DEFAULTS
json.dumps([CB_DEFAULTS, IND_PARAM_DEFAULTS])`;

/** What only presets, the JSON box and other engines set. */
const LEFT_TO_THE_ENGINE =
  /^(risk(Basis|Atr)|signalHeartbeat|minHold|pendingEntry|tradeManagement\.(maeAbort|staleExit|sentrel)|indParams)/;

/** The single settings, a row in each list of conditions, and the indicators that have settings. */
const INPUTS = 40 + 4 + INDICATORS.filter(({ settings }) => settings.length).length;

test('the forms are tested as they stand, with a preset over them, and optimised', async () => {
  const page = await openLab();
  await page.click('#pyeInitBtn');
  await page.waitForFunction(() => window.PYE.runtime && !window.PYE.busy);
  await page.setInputFiles('#pyeCsv', prices('XAUUSD_M1_2026.csv'));
  const before = await forms(page);
  const status = await run(page, 'Run Backtest');
  assert.match(status!, new RegExp(`complete — [1-9]\\d* trades\\. \\(Custom Build import: ${INPUTS} inputs\\)`));
  await page.waitForSelector('#anl-page-overview.active');
  await page.click('#tbLabBtn');
  const { config } = (await last(page)).params_sent;
  const [defaults, indicators] = JSON.parse(
    String(await page.evaluate((code) => window.PYE.runtime!.runPython(code), DEFAULTS)),
  );
  const without = (paths: string[]) => paths.filter((path) => !LEFT_TO_THE_ENGINE.test(path)).sort();
  assert.deepEqual(without(kinds(config)), without(kinds(defaults)));
  const known = kinds(indicators);
  assert.deepEqual(
    kinds(config.indParams).filter((path) => !known.includes(path)),
    [],
  );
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

test('forms at fault are not tested; what a run leaves out or stands in for is said in red', async () => {
  const page = await openLab(() => {
    const fields = {
      macdFast: '-3',
      lotSize: '',
      manualPreTrade: 'return false;',
      symbol: 'EURUSD',
      'ci-0-name': 'Own',
    };
    for (const [id, value] of Object.entries(fields)) (document.getElementById(id) as HTMLInputElement).value = value;
    (document.getElementById('ci-0-enabled') as HTMLInputElement).checked = true;
  });
  await page.evaluate((result) => {
    window.PYE.runtime = { run: async () => result } as any;
  }, JSON.stringify(backtest().result));
  await page.setInputFiles('#pyeCsv', prices('XAUUSD_M1_2026.csv'));
  const before = 'Custom Build trades EURUSD, but these are prices of XAUUSD';
  await page.locator('#pyeSymbolNote', { hasText: before }).waitFor();
  assert.equal(await run(page, 'Run Backtest'), 'Error: Indicators, MACD: "Fast" cannot be below 0.');
  await page.click('text=Show it in the forms');
  assert.equal(await page.evaluate(() => document.activeElement!.id), 'macdFast');
  await page.fill('#macdFast:focus', '12');

  await page.click('#tbLabBtn');
  // Scrolls as soon as the result is there: on a busy computer the test itself would come too late.
  await page.evaluate(() => {
    const status = document.getElementById('pyeStatus')!;
    const scroll = () =>
      status.textContent!.endsWith('opening Overview…') && status.dispatchEvent(new Event('wheel', { bubbles: true }));
    new MutationObserver(scroll).observe(status, { childList: true });
  });
  await run(page, 'Run Backtest');
  await page.locator('#pyeStatus', { hasText: /across the Analyser\.$/ }).waitFor();
  assert.equal(await page.isVisible('#pyeCard'), true, 'who reads the result stays there');
  assert.deepEqual(await page.locator('#pyeSummary .notice p').allTextContents(), [
    'Basic Parameters, Trading Parameters: "Lot Size" cannot be empty. The Lab counts it as 0.1.',
    'Manual MQL5 logic is set in Custom Build — the Python twin cannot execute it; this run ignores those blocks.',
    'Custom indicator slots (.ex5 files) cannot run in the Python twin — conditions that reference them are absent from this run.',
    'Virar Intelligence v4 is ON — not modelled by the custom twin; this run ignores it.',
    `${before}: the results say nothing about EURUSD.`,
  ]);
  assert.equal((await last(page)).params_sent.config.lot, 0.1);

  await page.selectOption('#pyeEngine', 'v5');
  await page.setInputFiles('#pyeCsv', prices('EURUSD_M1_2026.csv'));
  await page
    .locator('#pyeSymbolNote', { hasText: 'Engine v5 trades XAUUSD, but these are prices of EURUSD' })
    .waitFor();
});

test('values that no form shows are told with the result, and last until a reset', async () => {
  const page = await openLab();
  await page.evaluate((result) => {
    window.PYE.runtime = { run: async () => result, runPython: async () => '{}' } as any;
  }, JSON.stringify(backtest().result));
  await page.setInputFiles('#pyeCsv', prices('XAUUSD_M1_2026.csv'));
  await page.setInputFiles('#pyeSetFile', preset('BuyStopLoss=900\r\nLotSize=0.8'));
  const conditions = page.locator('.lab-overlay', { hasText: 'Entry and exit conditions are those of your forms.' });
  await conditions.waitFor();
  await page.fill('#pyeParams', '{"buyTP": [20, 30]}');
  await run(page, 'Run Backtest');
  await page.waitForSelector('#anl-page-overview.active');
  const fromParams = 'Tested with buyTP 20 from Engine params, in place of 400. A new EA has the values of your forms.';
  const told = await page.locator('#overview-warnings li').allTextContents();
  assert.deepEqual(told.slice(0, 2), [fromParams, 'Tested with BuyStopLoss 900 from live.set, in place of 1600.']);
  await page.click('#tbLabBtn');
  const notices = () => page.locator('#pyeSummary .notice').allTextContents();
  assert.equal((await notices())[0], fromParams);

  await page.click('#pyeImportIT');
  assert.equal(await conditions.count(), 0, 'a run without the forms has none');
  await page.selectOption('#pyeEngine', 'v5');
  await run(page, 'Run Backtest');
  assert.match(
    (await notices()).join(),
    /The loaded \.set “live\.set” was ignored: runs of v5 take none\..*Import is off: .* not the settings on the page of v5\./,
  );

  page.once('dialog', (dialog) => void dialog.accept());
  await page.evaluate(() => window.resetAllConfig());
  assert.deepEqual([await page.inputValue('#pyeParams'), await page.locator('.lab-overlay').count()], ['', 0]);
  assert.equal(await page.evaluate(() => window.PYE.setOverlay), null);
});
