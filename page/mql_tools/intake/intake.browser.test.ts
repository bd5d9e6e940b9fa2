import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { reopenPage, toast } from '../../../tools/testing/browser';

const SOURCE = `input int Fast = 12; // <b>Fast</b>
input string Path = "Größe\\\\b"; // {"
int OnInit() { return iMACD(_Symbol, PERIOD_H1, Fast, 26, 9, PRICE_CLOSE) > 0; }
void OnTick(void) { }`;
const FRAGMENT = 'double Read(int handle, int buffer)\n{\n  return 0;\n}';

const file = (name: string, text: string, encoding: BufferEncoding = 'utf8') => ({
  name,
  mimeType: '',
  buffer: Buffer.from(text, encoding),
});

const state = (page: Page) =>
  page.evaluate(() => ({
    held: window.SA.mqlSource,
    isConfirmed: window.SA.mqlConfirmed,
    planned: window.OPT.originalCode,
    box: document.querySelector<HTMLTextAreaElement>('#mql-input')!.value,
    badge: document.querySelector('#mql-badge')!.textContent,
  }));
const CONFIRMED = { held: SOURCE, isConfirmed: true, planned: SOURCE, box: SOURCE, badge: '✅ Source confirmed' };
const EMPTY = { held: '', isConfirmed: false, planned: '', box: '', badge: 'REQUIRED for code generation' };

test('a source is held as its author wrote it, and every refusal leaves it alone', async () => {
  const page = await reopenPage();
  await page.evaluate(() => window.showPage('anl-page-upload'));
  await page.setInputFiles(
    '#mql-file-input',
    file('<i>Größe</i>.mq5', `\uFEFF${SOURCE.replaceAll('\n', '\r\n')}\r\n`, 'utf16le'),
  );
  await toast(page, /MQL5 source confirmed/);
  assert.deepEqual(await state(page), CONFIRMED);
  assert.match(
    (await page.textContent('#mql-upload-zone'))!,
    /<i>Größe<\/i>\.mq5.*4 lines \| 2 input parameters detected/s,
  );
  assert.equal(await page.textContent('#mql-status'), '✅ Parsed: 2 params, 2 indicators, 1 timeframes');
  assert.ok(await page.isVisible('text=Non-ULVR file'));

  await page.setInputFiles('#mql-file-input', file('report.html', SOURCE));
  await toast(page, /Please upload a \.mq5/);
  await page.setInputFiles('#mql-file-input', file('short.mq5', 'int a;'));
  await toast(page, /Paste or upload your \.mq5/);
  assert.deepEqual(await state(page), CONFIRMED);

  await page.locator('#mql-input').press('Control+End');
  await page.keyboard.type(' ');
  assert.deepEqual(await state(page), {
    ...CONFIRMED,
    isConfirmed: false,
    box: `${SOURCE} `,
    badge: EMPTY.badge,
  });
  await page.click('button:has-text("Confirm Source Code")');
  assert.equal((await state(page)).badge, CONFIRMED.badge);
  await page.click('#mql-source-card button:has-text("Clear")');
  assert.deepEqual(await state(page), EMPTY);
});

test('a long source can be dropped beside a box that has the focus', async () => {
  const page = await reopenPage();
  await page.evaluate(() => window.showPage('anl-page-upload'));
  const long = `${SOURCE}\n${'int a;\n'.repeat(20_000)}`;
  await page.click('#mql-input');
  await page.setInputFiles('#mql-file-input', file('Long.mq5', long));
  await toast(page, /MQL5 source confirmed/);
  await page.click('#mql-input');
  await page.locator('#mql-input').press('Control+End');
  await page.keyboard.type(' ');
  assert.equal((await state(page)).box, `${long.trimEnd()} `);
});

const HANDLERS_ELSEWHERE = '#property strict\n#include <Robots/Robot.mqh>';
const NO_SOURCES: [what: string, bytes: Buffer, why: RegExp][] = [
  ['any bytes', Buffer.from(Array.from({ length: 5000 }, (_, n) => (n * n * 31 + (n >> 3)) % 256)), /no MQL5 source/],
  ['a table', Buffer.from('Time,Type,Volume,Profit\n2024.05.06 01:00,buy,0.10,12.50\n'.repeat(40)), /no MQL5 source/],
  ['a page', Buffer.from(`\uFEFF<html><td>Inputs:</td><td>Lots=0.1</td></html>`, 'utf16le'), /no MQL5 source/],
  ['a damaged source', Buffer.from(SOURCE + '\0'.repeat(600)), /the file is damaged/],
  ['a text without end', Buffer.from(SOURCE.padEnd(2_000_001, '\nint a;')), /Longer than any MQL5 source/],
];

test('what is no source is refused wherever it is brought', async () => {
  const page = await reopenPage();
  await page.evaluate(() => window.showPage('anl-page-upload'));
  await page.setInputFiles('#mql-file-input', file('Robot.mq5', HANDLERS_ELSEWHERE));
  await toast(page, /MQL5 source confirmed/);
  const before = await state(page);
  assert.equal(before.held, HANDLERS_ELSEWHERE);
  for (const [what, buffer, why] of NO_SOURCES)
    for (const chooser of ['#mql-file-input', '#bp-inline-file-input', '#mql-file-upload', '#anlUploadZone input']) {
      await page.evaluate(() => document.querySelector('#toast')!.replaceChildren());
      await page.setInputFiles(chooser, { name: 'Other.txt', mimeType: '', buffer });
      await toast(page, why);
      assert.deepEqual(await state(page), before, `${what}: ${chooser}`);
    }

  const table = String(NO_SOURCES[1]![1]);
  await page.fill('#mql-input', table);
  await page.click('button:has-text("Confirm Source Code")');
  await toast(page, /no MQL5 source/);
  const { held, isConfirmed, planned } = await state(page);
  assert.deepEqual([held, isConfirmed, planned], [HANDLERS_ELSEWHERE, false, HANDLERS_ELSEWHERE]);

  await page.evaluate(() => navigator.clipboard.writeText('int a;\n'.repeat(300_000)));
  await page.locator('#mql-input').press('ControlOrMeta+V');
  await toast(page, /Longer than any MQL5 source/);
  assert.equal((await state(page)).box, table);
});

test('the source belongs to its report', async () => {
  const page = await reopenPage();
  const load = (name: string) => page.evaluate((given) => window.anlFinalizeLoad(given, false), name);
  const confirm = async () => {
    await page.fill('#mql-input', SOURCE);
    await page.evaluate(() => window.mqlConfirmSource());
    assert.deepEqual(await state(page), CONFIRMED);
  };
  await page.evaluate(() => window.showPage('anl-page-upload'));
  await load('first');
  await confirm();
  const inputs = () => page.textContent('#ind-inputs');
  assert.match((await inputs())!, /Fast12.*Path"Größe\\\\b"/s);
  await load('second');
  assert.deepEqual(await state(page), EMPTY);
  assert.equal(await inputs(), '');
  await confirm();
  await page.evaluate(() => window.switchSlot(0));
  assert.deepEqual(await state(page), EMPTY);
  await confirm();
  await page.evaluate(() => window.resetAnalyser(true, true));
  assert.deepEqual(await state(page), EMPTY);
});

test("the optimiser's own way in refuses fragments and asks for a confirmation", async () => {
  const page = await reopenPage();
  await page.evaluate(() => window.showPage('anl-page-upload'));
  await page.fill('#mql-input', SOURCE);
  await page.click('button:has-text("Confirm Source Code")');
  const give = (text: string) =>
    page.evaluate((given) => {
      document.querySelector<HTMLTextAreaElement>('#opt-mql-input')!.value = given;
      window.loadMQLFromText();
      return document.querySelector('#opt-mql-load-status')!.textContent!;
    }, text);
  assert.equal(await give('  '), '⚠️ No code entered');
  assert.match(await give(FRAGMENT), /^❌ Incomplete EA file/);
  assert.deepEqual(await state(page), CONFIRMED);

  const other = `${SOURCE}\n// Another one`;
  assert.match(
    await give(other),
    /✅ Code ready — 5 lines, 2 warnings; Missing OnDeinit.*Missing #property.*Non-ULVR/s,
  );
  assert.deepEqual(await state(page), {
    held: SOURCE,
    isConfirmed: false,
    planned: other,
    box: other,
    badge: EMPTY.badge,
  });
  const rich = String.raw`{\rtf1\ansi ${SOURCE.replace(/[\\{}]/g, '\\$&').replaceAll('\n', '\\\n')}}`;
  await page.setInputFiles('#mql-file-upload', file('Trend.RTF', rich.replace('Größe', String.raw`Gr\u246?\'dfe`)));
  await page.waitForFunction(() => window.OPT.filename === 'Trend_optimised.mq5');
  assert.equal((await state(page)).planned, SOURCE);
  await page.evaluate(() => window.mqlConfirmSource());
  assert.match((await page.textContent('#mql-upload-zone'))!, /Trend\.RTF/);
  // No source is saved under the name of the one before.
  await page.setInputFiles('#mql-file-input', file('Other.mq5', SOURCE));
  await page.waitForFunction(() => window.OPT.filename === 'strategy_optimised.mq5');
});
