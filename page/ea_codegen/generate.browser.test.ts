import assert from 'node:assert/strict';
import { test } from 'node:test';
import { openPage } from '../../tools/testing/browser';
import { conditionRow, sourceWith } from './testing';
import { virarModule } from './virar_module/testing';

test('the page writes the EA of its own forms', async () => {
  const page = await openPage();
  await page.evaluate(() => window.go('generator'));
  await page.fill('#eaSlug', 'TEST');
  const generate = async () => {
    assert.equal(await page.evaluate(() => window.doGenerate()), true);
    return (await page.textContent('#output'))!;
  };
  const rows = [conditionRow()];
  assert.equal(
    await generate(),
    sourceWith({
      buyEntryConditions: rows,
      sellEntryConditions: rows,
      buyExitConditions: rows,
      sellExitConditions: rows,
      virarModule: virarModule({ customerId: '' }),
    }),
  );
  assert.equal(await page.textContent('#toast'), '✅ EA Generated! 4 conditions | M5');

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
  });
  const next = await generate();
  assert.match(next, /^input double BuyStopLoss = 0;/m);
  assert.match(next, /^input string BuyHedgeLossMode = "single";/m);
  assert.match(next, /if\(1 < 2\) Print\("&lt;"\); \/\/ C:\n/);

  // The module has escaped its texts: a decoded quote would turn them into code.
  const customerId = '&quot;; int oops = 1; //';
  await page.evaluate((customerId) => {
    window.ULVR = { session: { customerId } } as never;
  }, customerId);
  assert.ok((await generate()).includes(`#define ULVR_RUNTIME_KEY "${customerId}"`));
});
