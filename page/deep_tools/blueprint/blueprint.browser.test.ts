import assert from 'node:assert/strict';
import { readFileSync } from 'node:fs';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { reopenPage, toast } from '../../../tools/testing/browser';
import { trades } from '../../report_analysis/testing/sample_trades';
import type { Settings } from '../../report_analysis/types';

const SETTINGS: Settings = {
  AI_ConfidenceThreshold: '0.40',
  BuyStopLoss: '1600',
  SellStopLoss: '1600',
  MaxDrawdownPercent: '20',
  MaxBuyPositions: '4',
};
const LIST = trades([
  ...Array.from({ length: 8 }, (_, at) => ({ pnl: at % 2 ? 10 : -10, move: at % 2 ? 3 : -4, sl: 1984 })),
  { dir: 'sell', pnl: -50, move: -5 },
]);
const SOURCE = `#property version "1.00"
input double SellStopLoss = 1600; // <b>"stop"</b>
int OnInit() { return 0; }
void OnTick()
{
}`;

const load = (page: Page, settings: Settings, symbol = 'XAUUSD') =>
  page.evaluate(
    ([list, values, name]) => {
      Object.assign(window.SA, { trades: list, settings: values, summary: { symbol: name, deposit: 1000 } });
      window.anlFinalizeLoad(`${name}.html`, false);
    },
    [LIST, settings, symbol] as const,
  );

async function analyse(page: Page) {
  await page.evaluate(() => {
    window.go('analyser');
    window.runDeepAnalysis();
    window.showPage('anl-page-strategy');
  });
  await page.waitForFunction(() => window.DA.blueprintCode);
}

/** Shown, copied and saved; without a source, nothing is saved. */
async function codes(page: Page): Promise<string[]> {
  const shown = await page.textContent('#bp-generated-code');
  await page.evaluate(() => navigator.clipboard.writeText(''));
  await page.click('#btn-copy-blueprint');
  await page.waitForFunction(async () => (await navigator.clipboard.readText()) !== '');
  return [shown!, await page.evaluate(() => navigator.clipboard.readText())];
}

async function saved(page: Page) {
  const [download] = await Promise.all([page.waitForEvent('download'), page.click('#btn-dl-blueprint')]);
  return { name: download.suggestedFilename(), text: readFileSync(await download.path(), 'utf8') };
}

const isShown = (page: Page, id: string) => page.locator(id).isVisible();

test('settings are suggested, applied to the forms and forgotten with their report', async () => {
  const page = await reopenPage();
  await load(page, { ...SETTINGS, BlockedHours: '1' }, 'XAUUSD<i>"');
  await analyse(page);
  assert.deepEqual(await page.locator('#bp-suggestions .planned-title').allInnerTexts(), [
    'Raise AI_ConfidenceThreshold: 0.40 → 0.60 AI Engine',
    'Reduce SellStopLoss: 1600 → 504 pips Risk — SELL Stop Loss',
    'Reduce MaxDrawdownPercent: 20% → 12% Risk — Drawdown',
    'Reduce MaxBuyPositions: 4 → 3 Position Management',
  ]);
  const [shown, copied] = await codes(page);
  assert.equal(copied, shown);
  assert.match(shown!, /XAUUSD<i>" +backtest data/);
  assert.equal(shown, await page.evaluate(() => window.DA.blueprintOwnText));
  assert.match(await page.innerText('#bp-subtitle'), /^Showing the suggested changes — /);
  // Another page may advise against one of these hours.
  assert.match(
    (await page.textContent('#bp-filter-code'))!,
    /^\/\/ No .* required\.\n.*: 5 trades or more, under 30% winners/,
  );

  await page.click('#btn-reverse-apply');
  assert.match(
    await page.innerText('#ra-rows'),
    /MaxDrawdownPercent: 15 \(report had 20\) → 10 \[12 -> 10 .*Max Drawdown protection is disabled.*MaxBuyPositions: 3 \(report had 4\) → 3.*AI_ConfidenceThreshold - control not found/s,
  );
  await page.locator('#ra-rows input').nth(2).uncheck();
  await page.click('button:has-text("Apply Selected")');
  await toast(page, /2 Blueprint values applied .*\(1 unchecked\)/);
  const form = await page.evaluate(() => [
    document.querySelector<HTMLSelectElement>('#maxDrawdownPercent')!.value,
    document.querySelector<HTMLInputElement>('#sellStopLoss')!.value,
    document.querySelector<HTMLInputElement>('#enableMaxDrawdown')!.checked,
  ]);
  assert.deepEqual(form, ['10', '504', false]);

  // A stop for gold is none for a currency pair, nor for gold by a name with another unit.
  for (const symbol of ['EURUSD', 'GC']) {
    await page.evaluate((name) => {
      document.querySelector<HTMLInputElement>('#symbol')!.value = name;
    }, symbol);
    await page.click('#btn-reverse-apply');
    const rows = await page.innerText('#ra-rows');
    assert.match(rows, new RegExp(`^SellStopLoss.*Worked out for XAUUSD.*, but Roruduzev trades ${symbol}`, 's'));
    assert.equal(await page.isChecked('#ra-rows input >> nth=0'), false);
    await page.keyboard.press('Escape');
  }
  // The forms may have less than the report.
  await page.evaluate(() => {
    document.querySelector<HTMLInputElement>('#maxBuyPositions')!.value = '1';
  });
  await page.click('#btn-reverse-apply');
  assert.match(
    await page.innerText('#ra-rows'),
    /MaxBuyPositions: 1 \(report had 4\) → 3\s+⚠ Meant to lower the report's value, it raises yours/,
  );
  await load(page, SETTINGS);
  assert.deepEqual(
    [await isShown(page, '#bp-content'), await isShown(page, '#ra-overlay'), await isShown(page, '#bp-no-data')],
    [false, false, true],
  );
  assert.ok(await page.isDisabled('#btn-dl-blueprint'));
});

/** Unsure signals lost in these logs. */
const LOGS = {
  ready: true,
  source: 'decision-log',
  data: {
    signalLog: Array.from({ length: 120 }, (_, cycle_id) => ({
      ...{ cycle_id, signal_id: 1, blocked_by: '', utc_hour: 9, direction_attempted: 'BUY', ti_regime_name: '' },
      ai_confidence: cycle_id < 40 ? 0.5 : 0.8,
    })),
    signalOutcomes: Array.from({ length: 120 }, (_, cycle_id) => ({
      ...{ cycle_id, signal_id: 1 },
      pnl: cycle_id < 40 ? -110 : 100,
    })),
  },
};

test('the decision logs have their say, for the report that they belong to', async () => {
  const page = await reopenPage();
  const titles = () => page.locator('#bp-entry-rules .planned-title').allInnerTexts();
  await load(page, SETTINGS);
  await page.evaluate((ILogs) => {
    document.querySelector<HTMLTextAreaElement>('#mql-input')!.value =
      'input double AI_ConfidenceThreshold = 0.40;\nint OnInit() { return 0; }\nvoid OnTick() { }';
    window.mqlConfirmSource();
    Object.assign(window, { ILogs });
  }, LOGS);
  await analyse(page);
  assert.match((await titles())[0]!, /^Raise AI_ConfidenceThreshold.*CROSS-VALIDATED/);

  await load(page, { AI_BlockLowConfidence: 'true' });
  await analyse(page);
  assert.deepEqual(await titles(), []);
});

test('for an engine there is nothing to change, until there is a source', async () => {
  const page = await reopenPage();
  const shown = async () => [await isShown(page, '#bp-engine-note'), await isShown(page, '#bp-content')];
  const inputs = await page.evaluate(() =>
    [...document.querySelectorAll<HTMLElement>('#itV5Card2 [data-eng-input]')].map(({ dataset }) => dataset.engInput!),
  );
  await load(page, Object.fromEntries(inputs.map((name) => [name, '1'])));
  await analyse(page);
  await page.locator('#bp-engine-note').waitFor();
  assert.deepEqual(await shown(), [true, false]);
  assert.ok(await page.isDisabled('#btn-copy-blueprint'));
  await page.evaluate((source) => {
    document.querySelector<HTMLTextAreaElement>('#mql-input')!.value = source;
    window.mqlConfirmSource();
    window.showPage('anl-page-strategy');
  }, SOURCE);
  assert.deepEqual(await shown(), [false, true]);
});

test('rules shape the template', async () => {
  const page = await reopenPage();
  await load(page, {});
  await analyse(page);
  const gate = () => page.evaluate(() => /UseADXGate .*= (\w+)/.exec(window.DA.blueprintCode)![1]);
  const rule = page.locator('#bp-suggestions').getByRole('switch', { name: /ADX/ });
  assert.equal(await gate(), 'true');
  assert.match(await page.innerText('#bp-subtitle'), /^Showing generated template EA — /);
  await rule.click();
  await toast(page, /9 \/ 10 rules active/);
  assert.equal(await gate(), 'false');
  for (const button of await page.locator('#bp-suggestions button >> text=None').all()) await button.click();
  await toast(page, /0 \/ 10 rules active/);
  assert.match((await page.textContent('#bp-generated-code'))!, /All rules of BUY are off/);
  // A second run of the same report keeps the switches.
  await analyse(page);
  assert.equal(await rule.getAttribute('aria-checked'), 'false');
});

test('where hours or kinds of market are to be left out, and nowhere else, the page warns of it', async () => {
  const page = await reopenPage();
  const isWarned = () => isShown(page, '#bp-filter-caution');
  await load(page, {});
  await analyse(page);
  assert.equal(await isWarned(), true);
  const selling = `CTrade trade;\nvoid OpenSell() { trade.Sell(0.1); }\n${SOURCE.replace('{\n}', '{\n   OpenSell();\n}')}`;
  for (const settings of [{}, SETTINGS]) {
    await load(page, settings);
    await analyse(page);
    for (const [source, takesFilter] of [
      [SOURCE, false],
      [selling, true],
    ] as const) {
      await page.setInputFiles('#bp-inline-file-input', { name: 'My.mq5', mimeType: '', buffer: Buffer.from(source) });
      await page.waitForFunction((own) => window.SA.mqlSource === own, source);
      assert.equal(await isWarned(), takesFilter);
    }
  }
});

test("the trader's source takes the template's place", async () => {
  const page = await reopenPage();
  await load(page, SETTINGS);
  await analyse(page);
  const drop = (name: string, text: string) =>
    page.setInputFiles('#bp-inline-file-input', { name, mimeType: '', buffer: Buffer.from(text) });
  const before = await codes(page);
  await drop('report.html', SOURCE);
  await toast(page, /Please upload a \.mq5/);
  await drop('empty.mq5', '');
  await toast(page, /File appears empty/);
  assert.deepEqual(await codes(page), before);
  assert.equal(await page.textContent('#bp-drop-title'), 'Drop your .mq5 file here or click to browse');

  await drop('My.Bot.mql5', SOURCE);
  await toast(page, /patched into original source/);
  const [shown, copied] = await codes(page);
  const file = await saved(page);
  assert.deepEqual([copied, file.text], [shown, `\uFEFF${shown}`]);
  assert.equal(file.name, 'My.Bot_Blueprint_Patched.mq5');
  assert.match(shown!, /SellStopLoss = 504; .*<b>"stop"<\/b>/);
  const none = page.locator('#bp-suggestions button >> text=None').first();
  await none.click();
  await toast(page, /1 \/ 4 rules active/);
  assert.ok(await none.evaluate((pressed) => pressed === document.activeElement));
  assert.match((await codes(page))[0]!, /SellStopLoss = 1600;/);

  const isFilled = () =>
    page.evaluate(() => document.querySelector('#btn-dl-blueprint')!.classList.contains('primary'));
  assert.equal(await isFilled(), true);
  await page.click('#bp-injections-block button:has-text("None")');
  await toast(page, /original source unchanged/);
  assert.deepEqual([(await codes(page))[0], await isFilled()], [SOURCE, false]);
  await page.click('#bp-injections-block button:has-text("All")');

  const isLimited = () => page.evaluate(() => window.DA.blueprintInjEnabled.daily_loss);
  assert.equal(await isLimited(), true);
  await drop('Other.mq5', SOURCE.replace('{\n}', '{\n   trade.PositionClose(_Symbol);\n}'));
  await page.waitForFunction(() => window.DA.blueprintCode.includes('PositionClose'));
  assert.equal(await isLimited(), false);

  // Cleared on its own page, the source goes here, too.
  await page.evaluate(() => {
    window.mqlClearSource();
    window.showPage('anl-page-overview');
    window.showPage('anl-page-strategy');
  });
  assert.deepEqual(await isShown(page, '#bp-patch-log'), false);
  assert.doesNotMatch((await codes(page))[0]!, /"stop"/);
  await page.click('#btn-dl-blueprint');
  await toast(page, /required for Strategy Blueprint/);
});
