import assert from 'node:assert/strict';
import { readFileSync } from 'node:fs';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { openPage, toast } from '../../../tools/testing/browser';
import { built, openSignedIn } from '../../build_client/testing/service';
import { sourceWith } from '../../ea_codegen/testing';

const file = (name: string, text: string, encoding: BufferEncoding = 'utf8') => ({
  name,
  mimeType: '',
  buffer: Buffer.from(`\uFEFF${text}`, encoding),
});

async function openAnalyser(page: Page, generated = ''): Promise<Page> {
  await page.evaluate((source) => {
    document.getElementById('output')!.textContent = source;
    window.go('analyser');
    window.showPage('page-analyser');
  }, generated);
  return page;
}

const press = (page: Page, button: string) => page.click(`#page-analyser button:has-text("${button}")`);

async function saved(page: Page, button: string): Promise<{ name: string; text: string }> {
  const download = page.waitForEvent('download');
  await press(page, button);
  const done = await download;
  return { name: done.suggestedFilename(), text: readFileSync(await done.path(), 'utf8') };
}

const status = (page: Page) => page.textContent('#anlStatus');

test('a source is generated, pasted or uploaded, and what cannot be one is refused', async () => {
  const page = await openAnalyser(await openPage());
  assert.equal(await page.textContent('#anlGeneratedPreview'), 'No code generated yet — click ⚡ Generate EA first.');
  await press(page, '🔬 Analyse Code');
  await toast(page, '⚠️ No code to analyse. Generate EA first or paste code manually.');

  await press(page, 'Paste Code Manually');
  const pasted = 'input string TradeSymbol = "<b>GOLD</b>"; // padded';
  await page.fill('#anlManualCode', pasted.slice(0, 49));
  await press(page, '🔬 Analyse Code');
  await toast(page, '⚠️ No code to analyse.');
  assert.equal(await page.isVisible('#anlReport'), false);
  await page.fill('#anlManualCode', pasted.slice(0, 50));
  await press(page, '🔬 Analyse Code');
  await toast(page, '✅ Analysis complete — 1 parameters detected');
  assert.match((await page.textContent('#anlTiles'))!, /<b>GOLD<\/b>/);
  await press(page, 'Toggle');
  assert.equal(await page.textContent('#anlInputs'), 'stringTradeSymbol<b>GOLD</b>');

  await press(page, 'Upload .mq5 File');
  await press(page, '🔬 Analyse Code');
  await toast(page, '⚠️ Upload an .mq5 file first.');
  const uploaded = `// ${'Größe '.repeat(60)}\r\nvoid OnTick() {}\r\n`;
  for (const [given, said] of [
    [file('Mine.TXT', uploaded, 'utf16le'), '✅ Mine.TXT loaded — click Analyse Code'],
    [file('short.mq5', 'void f();'), '⚠️ File appears empty or unreadable'],
    [file('part.mqh', uploaded), '⚠️ Please upload an .mq5 or .mql5 file'],
  ] as const) {
    await page.setInputFiles('#anlFileInput', given);
    await toast(page, said);
  }
  assert.equal(await page.textContent('#anlUploadStatus'), '✅ Mine.TXT  (381 chars, 3 lines)');
  assert.match((await page.textContent('#anlUploadPreview'))!, /^\/\/ Größe .*\n\.\.\.\(381 chars total\)$/s);
  await press(page, '🔬 Analyse Code');
  await toast(page, '✅ Analysis complete — 0 parameters detected');
  assert.equal(await page.textContent('#anlInputs'), '');

  const report = await saved(page, 'Export Report');
  assert.match(report.name, /^EA_Strategy_Report_\d{4}-\d\d-\d\d\.txt$/);
  assert.match(report.text, /Symbol: {8}\?\n.*Lines: {9}2\n/s);
  await press(page, '✕ Clear');
  assert.equal(await page.isVisible('#anlReport'), false);
  await press(page, 'Export Report');
  await toast(page, '⚠️ Run analysis first.');

  page.on('dialog', (dialog) => dialog.accept());
  await page.evaluate(() => window.resetAllConfig());
  assert.ok(await page.isVisible('#anlGeneratedPreview'));
  await press(page, 'Upload .mq5 File');
  assert.equal(await page.textContent('#anlUploadStatus'), '');
  assert.equal(await page.isVisible('#anlUploadPreview'), false);
  await press(page, '🔬 Analyse Code');
  await toast(page, '⚠️ Upload an .mq5 file first.');
  assert.equal(await status(page), '');
});

test('typed values go into preview, download and build alike, each time from the analysed source', async () => {
  const sent: any[] = [];
  const source = sourceWith({ useBuySL: false });
  const page = await openAnalyser(
    await openSignedIn(
      (_path, request) => {
        sent.push(request);
        return built(request);
      },
      { now: Date.UTC(2026, 0, 5, 12) },
    ),
    source,
  );
  await press(page, '🔬 Analyse Code');
  assert.deepEqual(
    await page.$$eval('#patchLot, #patchMagic, #patchMaxDD', (fields) =>
      fields.map((field) => (field as HTMLInputElement).placeholder),
    ),
    ['0.80 (current)', 'QVX_BUILD_MAGIC (current)', ' '],
  );
  assert.match((await page.textContent('#patchBuySLNote'))!, /no code reads/);
  await press(page, 'Preview Changes');
  await toast(page, '⚠️ Enter at least one value to patch');
  await page.fill('#patchLot', '0.80');
  await press(page, 'Preview Changes');
  assert.match((await page.textContent('#anlPatchPreview'))!, /No changes — entered values match/);
  await press(page, 'Download Patched');
  await toast(page, '⚠️ No changes to apply — entered values match existing values');

  await page.fill('#patchLot', '0.5');
  await page.click('#anlPatch button:has-text("Indicators")');
  await page.fill('#patchMacdFast', '8.5');
  assert.equal(await page.textContent('#patchMacdFastNote'), 'Takes a whole number.');
  await page.fill('#patchMacdFast', '8');
  assert.equal(await page.textContent('#patchMacdFastNote'), '');
  assert.equal(await page.locator('#anlPatch .tab.typed').count(), 2);
  await press(page, 'Preview Changes');
  assert.equal(await page.textContent('#anlPatchStatus'), '2 change(s) ready');
  assert.deepEqual(await page.$$eval('#anlPatchPreview ins', (lines) => lines.map((line) => line.textContent)), [
    'input double LotSize = 0.5; // Fixed lot size',
    'input int MACD_Fast = 8; // MACD: fast EMA in bars',
  ]);

  const expected = `// [PARAMETER PATCH] Applied by QV-Roruduzev Code Analyser
// Changed: Lot Size, MACD Fast Period
// Date: 2026-01-05
${source.trim().replace('LotSize = 0.80', 'LotSize = 0.5').replace('MACD_Fast = 12', 'MACD_Fast = 8')}`;
  for (const _ of ['once', 'twice']) {
    const { name, text } = await saved(page, 'Download Patched');
    assert.deepEqual([name, text], ['EA_Patched_2026-01-05.mq5', `\uFEFF${expected}`]);
  }
  await page.click('#anlPatchBuild');
  await toast(page, '✅ Build successful!');
  const { source: built_, patched, patch_changes } = sent[0];
  assert.deepEqual([built_, patched, patch_changes], [expected, true, ['Lot Size', 'MACD Fast Period']]);

  // Typed values stay; those for an earlier source are named until they are typed anew.
  const typed = () => page.inputValue('#patchLot');
  const earlier = () => page.textContent('#anlPatchEarlier');
  await press(page, '🔬 Analyse Code');
  assert.deepEqual([await typed(), await earlier()], ['0.5', '']);
  await press(page, 'Paste Code Manually');
  await page.evaluate((text) => navigator.clipboard.writeText(text), `${source}\n// Another one`);
  await page.press('#anlManualCode', 'ControlOrMeta+V');
  await press(page, '🔬 Analyse Code');
  assert.deepEqual([await typed(), await page.locator('#anlPatch .tab.typed').count()], ['0.5', 2]);
  assert.match((await earlier())!, /earlier source: Lot Size, MACD Fast\./);
  await page.fill('#patchLot', '0.6');
  assert.match((await earlier())!, /earlier source: MACD Fast\./);
  await press(page, 'Clear All Fields');
  assert.equal(await earlier(), '');
  assert.equal(await page.isVisible('#anlPatchPreview'), false);
  await press(page, 'Preview Changes');
  await toast(page, '⚠️ Enter at least one value to patch');
});
