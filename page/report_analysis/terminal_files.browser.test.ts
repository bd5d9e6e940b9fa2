import assert from 'node:assert/strict';
import { test } from 'node:test';
import { openPage } from '../../tools/testing/browser';
import { GROWTH, TERMINAL_FILES } from './testing/terminal_files';

test('reports as terminals save them add up to the cent, and show their stops', async () => {
  const page = await openPage();
  for (const [name, buffer] of Object.entries(TERMINAL_FILES)) {
    await page.setInputFiles('#file-input', { name, mimeType: '', buffer });
    await page.waitForFunction((loaded) => window.SA._loadedFileName === loaded, name);
    const { earned, deposit, symbol, period, stops, falls, sharpe } = await page.evaluate(() => {
      const { trades, summary } = window.SA;
      const stops = trades.map(({ sl, tp }) => `${sl} to ${tp}`).join(', ');
      const falls = [summary.max_dd_bal, summary.abs_dd_eq, summary.max_dd_eq, summary.rel_dd_eq];
      return { ...summary, stops, falls, earned: trades.reduce((total, { pnl }) => total + pnl, 0) };
    });
    assert.equal(earned.toFixed(2), GROWTH.toFixed(2), name);
    assert.deepEqual([deposit, symbol], [1000, 'XAUUSD'], name);
    assert.equal(stops, '1970 to 2030, 1970 to 2030', name);
    const notice = await page.textContent('#overview-warnings');
    if (name.startsWith('history')) assert.match(notice!, /1 position was still open, with a loss of \$6\.20\./);
    else assert.doesNotMatch(notice!, /still open/);
    if (!name.startsWith('tester')) continue;
    assert.equal(period, 'H1 (2024.01.01 - 2024.02.01)', name);
    assert.deepEqual(falls, ['5.60 (0.55%)', 1.25, '1 008.50 (50.10%)', '61.20% (970.00)'], name);
    assert.equal(sharpe, -1.5, name);
  }
});
