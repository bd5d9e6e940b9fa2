import assert from 'node:assert/strict';
import { test } from 'node:test';
import { openPage } from '../../tools/testing/browser';
import { TIPS, tipOf } from '.';

const MOST = 160;

test('every control with a tip has its badge beside it, and no tip is too long to read at a glance', async () => {
  const page = await openPage();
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
