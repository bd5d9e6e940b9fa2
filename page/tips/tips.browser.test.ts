import assert from 'node:assert/strict';
import { before, test } from 'node:test';
import type { Page } from 'playwright-core';
import { openPage } from '../../tools/testing/browser';
import { TIPS, tipOf } from '.';

const MOST = 160;

let page: Page;

/** With a condition row of each kind. */
before(async () => {
  page = await openPage();
  await page.evaluate(() => {
    window.addCondition('buyEntry');
    window.addCondition('sellHedgeExit');
    for (const type of ['extreme', 'delta', 'transition', 'compartment']) {
      window.addAdvCondition('buyEntry');
      const choice = document.querySelector<HTMLSelectElement>(
        '#buyEntryAdvConditions > :last-child .buyEntry-adv-type',
      )!;
      choice.value = type;
      choice.dispatchEvent(new Event('change', { bubbles: true }));
    }
  });
});

test('every control with a tip has its badge beside it, and no tip is too long to read at a glance', async () => {
  const keys = Object.values(TIPS).flatMap((tips) => Object.keys(tips));
  assert.equal(new Set(keys).size, keys.length);

  const wanted = keys.map((key) => [key, tipOf(key)!] as const);
  const astray = await page.evaluate((list) => {
    const badges = (place: Element) =>
      Array.from(place.querySelectorAll<HTMLElement>('.it-info'), (badge) => badge.dataset.tip);
    return list.flatMap(([key, tip]) => {
      const [name, value] = key.split(':');
      let place = value ? document.querySelector(`[name="${name}"][value="${value}"]`) : document.getElementById(key);
      while (place && !badges(place).length) place = place.parentElement;
      return place && badges(place).includes(tip) ? [] : key;
    });
  }, wanted);
  assert.deepEqual(astray, []);

  const texts = await page
    .locator('.it-info')
    .evaluateAll((badges) => badges.map((badge) => (badge as HTMLElement).dataset.tip!));
  assert.ok(texts.length > 1000);
  assert.deepEqual(
    texts.filter((text) => !text || text.length > MOST || /[{}]|undefined/.test(text)),
    [],
  );
});

test('without a mouse F1 explains a field, and what is no field has a badge to stop at', async () => {
  const { silent, stops } = await page.evaluate(() => {
    const explained = new Set<string>();
    for (const control of document.querySelectorAll('input, select, textarea, button')) {
      const key = (name: string) =>
        control.dispatchEvent(new KeyboardEvent('keydown', { key: name, bubbles: true, cancelable: true }));
      if (key('F1')) continue;
      for (const tip of document.getElementById('itTipBox')!.textContent!.split('\n\n')) explained.add(tip);
      key('F1');
    }
    const badges = [...document.querySelectorAll<HTMLElement>('.it-info')];
    return {
      silent: badges
        .filter(({ tabIndex, dataset }) => tabIndex < 0 && !explained.has(dataset.tip!))
        .map((badge) => badge.parentElement!.textContent),
      stops: badges.filter(({ tabIndex }) => tabIndex === 0).map((badge) => badge.ariaLabel!),
    };
  });
  assert.deepEqual(silent, []);
  assert.deepEqual(
    stops.filter((name) => !/^Help: \w/.test(name)),
    [],
  );

  await page.evaluate(() => window.showPage('page-entry'));
  for (const field of await page.locator('#page-entry .condition-row').first().locator('.in:visible').all()) {
    await field.press('F1');
    const [tip, own] = [(await page.locator('#itTipBox').boundingBox())!, (await field.boundingBox())!];
    assert.ok(tip.y >= own.y + own.height || tip.y + tip.height <= own.y, 'a tip covers the field that it explains');
    await page.keyboard.press('Escape');
  }
  const row = page.locator('#buyEntryConditions .condition-row').first();
  const controls = row.locator('input:visible, select:visible, button:visible');
  await controls.first().focus();
  let presses = 0;
  while (await row.evaluate((element) => element.contains(document.activeElement))) {
    await page.keyboard.press('Tab');
    presses++;
  }
  assert.equal(presses, await controls.count());
});
