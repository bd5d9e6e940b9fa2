import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { openSample } from '../../tools/sample/open';
import { sampleSource } from '../../tools/sample/stages';
import { launch } from '../../tools/testing/browser';

/** Focuses each control at the edges of its pane, where bars lie, and names those that stay covered. */
function coveredIn(pane: Element): string[] {
  const covered: string[] = [];
  for (const control of pane.querySelectorAll<HTMLElement>('button, input, select, .snippet')) {
    // Below the row at the top, some pages have another one.
    for (const [edge, below] of [
      ['top', 0],
      ['top', 60],
      ['bottom', 0],
    ] as const) {
      (document.activeElement as HTMLElement).blur();
      pane.scrollTop += control.getBoundingClientRect()[edge] - pane.getBoundingClientRect()[edge] - below;
      control.focus();
      if (document.activeElement !== control) continue;
      const { x, y, width, height } = control.getBoundingClientRect();
      const seen = document.elementFromPoint(x + width / 2, y + height / 2);
      if (!control.contains(seen)) covered.push(`${control.id || control.textContent} at the ${edge}`);
    }
  }
  return covered;
}

test('on a small laptop, what has the focus lies behind no bar that stays in view', async () => {
  const browser = await launch();
  after(() => browser.close());
  const service = {
    '/help/status': { success: true, privacy: '' },
    '/help/ask': { source: 'ai', answer: 'A long answer.\n'.repeat(30) },
  };
  const page = await openSample(browser, { size: { width: 1093, height: 515 }, service });
  const covered = (pane: string) => page.locator(pane).evaluate(coveredIn);

  await page.evaluate(() => {
    window.go('generator');
    window.showPage('page-templates');
    window.tplShow(1);
  });
  assert.deepEqual(await covered('.sections'), [], 'templates');

  await page.evaluate(() => {
    window.go('analyser');
    window.showPage('anl-page-upload');
  });
  await page.fill('#mql-input', sampleSource());
  await page.click('#mql-confirm');
  await page.evaluate(() => window.showPage('anl-page-optimizer'));
  await page.locator('#opt-plan').waitFor();
  assert.deepEqual(await covered('.sections'), [], 'MQL5 Optimiser');

  await page.click('#askTopbarBtn');
  await page.fill('#akQ', 'Why does my EA not trade?');
  await page.click('#akAsk');
  await page.getByText('A long answer.').first().waitFor();
  assert.deepEqual(await covered('#askme'), [], 'Zud Or');

  await page.evaluate(() => window.seatOpen());
  await page.locator('#seatAccount').waitFor();
  assert.deepEqual(await covered('#seat'), [], 'Run 24/7');
});
