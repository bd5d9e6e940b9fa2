import assert from 'node:assert/strict';
import { test } from 'node:test';
import { IE_READS } from '../../strategy/conditions/compartment_reads';
import { openForms } from '../../strategy/testing/open_forms';

test('advanced rows ask for what their function needs, and their records follow the standard ones', async () => {
  const page = await openForms();
  /** Sets the controls of the SELL exit list's first advanced row and gives its summary. */
  const change = (values: Record<string, string>) =>
    page.evaluate((all) => {
      const row = document.querySelector('#sellExitAdvCond1')!;
      for (const [field, value] of Object.entries(all)) {
        const control = row.querySelector<HTMLSelectElement>(`.sellExit-adv-${field}`)!;
        control.value = value;
        control.dispatchEvent(new Event('change'));
      }
      return row.querySelector('.row-summary')!.textContent;
    }, values);
  const records = () => page.evaluate(() => window.forms.readStrategy().strategy.sellExitConditions.slice(1));
  const tick = (timeframe: string) => page.click(`#sellExitAdvCond1 .tick:has([value=${timeframe}])`);
  await page.evaluate(() => {
    window.go('generator');
    window.showPage('page-exit');
    window.addAdvCondition('sellExit');
  });

  const first = {
    timeframe: 'M5',
    indicator: 'MACD',
    component: 'Histogram',
    logic: 'AND',
    operator: '>',
    compareType: 'value',
    compareValue: '0',
    compareComponent: '',
    compareTimeframe: '',
    advType: 'extreme',
    advLookback: '20',
    advSide: 'bottom',
    advTol: '0',
    advSpan: '1',
    advAbs: 'signed',
    advOp: '>',
    advX: '0',
    advFrom: '20',
    advTo: '80',
    advDir: 'up',
    advMeasure: 'price',
    advExpiry: '50',
    advIeRead: 'Confidence',
    advIeSlot: '0',
    advIeDir: 'sell',
    advIeFamily: 'MACD',
    advIeField: 'ATR',
    advIeBit: 'Hammer',
    advIeIndex: '0',
    row: '2',
  };
  assert.deepEqual(await records(), [first]);
  assert.deepEqual(Object.keys((await records())[0]!), Object.keys(first), 'in the order of the file');

  assert.equal(
    await change({ indicator: 'Bollinger', component: 'Upper' }),
    'Bollinger · Upper · M5 — Extreme Departure',
  );
  assert.equal(await change({ type: 'transition' }), 'Bollinger · Upper · M5 — Transition Travel');
  assert.match((await page.textContent('#sellExitAdvCond1 .row-panel'))!, /Bollinger Upper from level/);
  await change({ component: 'Lower' });
  assert.match((await page.textContent('#sellExitAdvCond1 .row-panel'))!, /Bollinger Lower from level/);
  await change({ component: 'Upper' });
  await change({ from: '30', dir: 'down' });
  await tick('H1');
  assert.deepEqual(
    (await records()).map((record) => ({ ...record })),
    ['M5', 'H1'].map((timeframe) => ({
      ...first,
      ...{ timeframe, indicator: 'Bollinger', component: 'Upper', advType: 'transition' },
      ...{ advFrom: '30', advDir: 'down', advX: '100' },
    })),
  );

  // Each read shows its own controls and range; a start value gives way to the next, a typed one stays.
  assert.equal(await change({ type: 'compartment' }), 'IE Confidence · inherit · M5/H1');
  const captions: Record<string, string> = {
    slot: 'Slot (relative TF)',
    dir: 'Direction',
    family: 'Voter family',
    field: 'Snapshot field',
    bit: 'Candle pattern',
  };
  for (const [name, { uses, range, seed, help }] of Object.entries(IE_READS)) {
    await change({ ieread: name });
    const shown = await page.$$eval(
      '#sellExitAdvCond1 .row-panel .row-field:not([hidden]) .form-label > span:first-child',
      (labels) => labels.map((label) => label.textContent),
    );
    const needed = Object.keys(captions).filter((control) => (uses as readonly string[]).includes(control));
    assert.deepEqual(shown, [
      'Compartment read',
      ...needed.map((control) => captions[control]),
      'Operator',
      `X  (${range})`,
    ]);
    assert.equal(await page.inputValue('#sellExitAdvCond1 .sellExit-adv-x'), String(seed), name);
    const tip = await page.getAttribute('#sellExitAdvCond1 .row-panel .it-info', 'data-tip');
    assert.ok(tip?.endsWith(`  Selected - ${help}`), name);
  }
  await change({ x: '75', ieread: 'Vote', ieslot: '1', iedir: 'buy', iefamily: 'OBV' });
  await tick('H1');
  await tick('D1');
  const summary = page.locator('#sellExitAdvCond1 .row-summary');
  assert.equal(await summary.textContent(), 'IE Vote · slot +1 · buy · OBV · M5/D1  ⚠ D1 not served');
  assert.ok(await summary.evaluate((chip) => chip.classList.contains('tone-amber')));
  const [vote] = (await records()) as { advX: string; advIeDir: string }[];
  assert.deepEqual([vote!.advX, vote!.advIeDir], ['75', 'buy']);
});
