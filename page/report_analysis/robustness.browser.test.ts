import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { reopenPage } from '../../tools/testing/browser';
import { trades } from './testing/sample_trades';

const deal = (at: number) => ({ pnl: at % 3 ? 20 : -25, exit_price: 2000 + (at % 7) });
const load = (page: Page, count: number) =>
  page.evaluate(
    (list) => void Object.assign(window.SA, { trades: list, summary: { deposit: 1000 }, loaded: true }),
    trades(Array.from({ length: count }, (_, at) => deal(at))),
  );

const tests = [
  { id: 'anl-page-montecarlo', prefix: 'mc', fewest: 20, need: 'Monte Carlo' },
  { id: 'anl-page-walkforward', prefix: 'wf', fewest: 40, need: 'walk-forward' },
  { id: 'anl-page-regime', prefix: 'reg', fewest: 20, need: 'regime analysis' },
];

test('each test needs enough trades, and keeps its results when it does not get them', async () => {
  const page = await reopenPage();
  for (const { id, prefix, fewest, need } of tests) {
    await page.evaluate((target) => window.showPage(target), id);
    const results = page.locator(`#${prefix}-results`);
    const run = page.locator(`#${id} .btn.primary`);

    await load(page, fewest - 1);
    await run.click();
    assert.equal(await page.textContent('#toast'), `Need at least ${fewest} trades for ${need}`);
    assert.equal(await results.isVisible(), false);

    await load(page, fewest);
    await run.click();
    await page.waitForFunction(
      (status) => document.getElementById(status)!.textContent!.startsWith('✅'),
      `${prefix}-status`,
    );
    const drawn = await results.innerText();
    const other = page.locator(`#${prefix}-other`);
    assert.equal(await other.isVisible(), false);
    assert.doesNotMatch(drawn, /NaN|undefined|Infinity/);

    await load(page, 0);
    await run.click();
    await page.evaluate(() => window.resetAnalyser(true, true));
    assert.equal(await results.innerText(), drawn);
    assert.match(await other.innerText(), /another report/);
  }
});

test('the same trades with another deposit are another report', async () => {
  const page = await reopenPage();
  await page.evaluate(() => window.showPage('anl-page-regime'));
  await load(page, 20);
  await page.click('#anl-page-regime .btn.primary');
  await page.waitForFunction(() => document.getElementById('reg-status')!.textContent!.startsWith('✅'));
  const isOther = async (deposit: number) => {
    await page.evaluate((money) => {
      window.SA.slots = [{ ...window.SA, name: 'Tester-1.html', summary: { deposit: money } }];
      window.switchSlot(0);
    }, deposit);
    return page.locator('#reg-other').isVisible();
  };
  assert.deepEqual([await isOther(1000), await isOther(500)], [false, true]);
});

test('Monte Carlo corrects its fields, and shows the extra cost and the net only where they count', async () => {
  const page = await reopenPage();
  await page.evaluate(() => window.showPage('anl-page-montecarlo'));
  await load(page, 20);
  const run = async (sims: string, method: string, cost = '10') => {
    await page.fill('#mc-sims', sims);
    await page.selectOption('#mc-method', method);
    if (method === 'cost') await page.fill('#mc-cost', cost);
    await page.evaluate(() => document.getElementById('mc-status')!.replaceChildren());
    await page.click('#anl-page-montecarlo .btn.primary');
    await page.waitForFunction(() => document.getElementById('mc-status')!.textContent!.startsWith('✅'));
    const made = /Completed (\d+)/.exec((await page.textContent('#mc-status'))!)?.[1];
    const costPct = /up to (\d+)% of/.exec((await page.textContent('#mc-verdict'))!)?.[1];
    const shown = await page.evaluate(() =>
      ['mc-cost', 'mc-net-chart'].filter((id) => document.getElementById(id)!.checkVisibility()).join(),
    );
    return [made, costPct, shown];
  };
  assert.deepEqual(await run('', 'resample'), ['1000', undefined, 'mc-net-chart']);
  assert.deepEqual(await run('250.7', 'shuffle'), ['250', undefined, '']);
  assert.deepEqual(await run('50', 'cost', '150'), ['100', '100', 'mc-cost,mc-net-chart']);
  assert.deepEqual(await run('20000', 'cost', '-5'), ['10000', '0', 'mc-cost,mc-net-chart']);
});
