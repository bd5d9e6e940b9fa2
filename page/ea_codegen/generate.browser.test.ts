import assert from 'node:assert/strict';
import { test } from 'node:test';
import { openPage } from '../../tools/testing/browser';
import { conditionRow, sourceWith } from './testing';

test('the page reads its whole form, and a fault keeps the earlier source', async () => {
  const page = await openPage();
  const alerts: string[] = [];
  page.on('dialog', async (dialog) => {
    alerts.push(dialog.message());
    await dialog.accept();
  });
  await page.evaluate(() => window.go('generator'));
  await page.fill('#eaSlug', 'TEST');
  const missing = await page.evaluate(() => {
    const find = document.getElementById.bind(document);
    const ids: string[] = [];
    document.getElementById = (id) => {
      const control = find(id);
      if (!control) ids.push(id);
      return control;
    };
    window.generateEA();
    document.getElementById = find;
    return ids;
  });
  assert.deepEqual(missing, ['smaShift', 'emaShift'], 'controls that the form lacks count as their fallback');
  const source = await page.textContent('#output');
  const rows = [conditionRow()];
  assert.equal(
    source,
    sourceWith({
      buyEntryConditions: rows,
      sellEntryConditions: rows,
      buyExitConditions: rows,
      sellExitConditions: rows,
    }),
  );
  assert.equal(await page.textContent('#toast'), '✅ EA Generated! 4 conditions | M5');
  await page.evaluate(() => window.closeModal());

  for (const [id, value, message] of [
    ['lotSize', '', '"Lot Size" needs a number.'],
    ['symbol', ' ', '"Symbol" is empty.'],
    ['buyStopLoss', '', '"BUY Stop Loss" needs a number.'],
    ['buyStopLoss', '-1600', '"BUY Stop Loss" cannot be below 0.'],
    ['macdFast', '-12', 'Indicators, MACD, Fast: -12 is below 0.'],
    ['macdFast', '99999999999', 'Fast: 99999999999 is too large.'],
    ['buyStopLoss', '1e30', 'Stop Loss: 1e30 is too large.'],
  ] as const) {
    const [before, generated] = await page.evaluate(
      ([field, text]) => {
        const control = document.getElementById(field) as HTMLInputElement;
        const kept = control.value;
        control.value = text;
        const result = window.doGenerate();
        control.value = kept;
        return [document.getElementById('output')!.textContent, result];
      },
      [id, value] as const,
    );
    assert.deepEqual([before === source, generated], [true, false], id);
    assert.ok(alerts.pop()?.includes(message), message);
  }
  assert.equal(await page.locator('#outputModal').isVisible(), false);

  // A distance that no trade uses may be empty; entities in the trader's code are the signs that they stand for; a loss
  // mode chosen before the form hid it would keep hedges from opening.
  await page.evaluate(() => {
    const set = (id: string, text: string) => {
      (document.getElementById(id) as HTMLInputElement).value = text;
    };
    (document.getElementById('useBuySL') as HTMLInputElement).checked = false;
    (document.getElementById('enableHedging') as HTMLInputElement).checked = true;
    set('sellHedgeLossMode', 'cumulative');
    set('hedgingMethod', 'indicators');
    set('buyStopLoss', '');
    set('buyEntryManual', 'if(1 &lt; 2) Print("&amp;lt;"); // C:\\');
    window.doGenerate();
  });
  const next = (await page.textContent('#output'))!;
  assert.match(next, /^input double BuyStopLoss = 0;/m);
  assert.match(next, /^input string BuyHedgeLossMode = "single";/m);
  assert.match(next, /if\(1 < 2\) Print\("&lt;"\); \/\/ C:\n/);

  // The module has escaped its texts: a decoded quote would turn them into code.
  const key = 'input string Brain_Key = "&quot;; int oops = 1; //";';
  await page.evaluate((module) => {
    window.getBrainV4Config = () => ({ enabled: true }) as never;
    window.buildBrainV4MQL = () => module;
    window.doGenerate();
  }, key);
  assert.ok((await page.textContent('#output'))!.includes(key));
});
