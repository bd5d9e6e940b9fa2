import assert from 'node:assert/strict';
import { existsSync, readdirSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { openPage } from '../../tools/testing/browser';

const folder = join(import.meta.dirname, '../../../shared/samples/reports');
const skip = !existsSync(folder) && 'no sample reports beside the project';

test('real reports of many terminals add up to the cent', { skip }, async () => {
  const page = await openPage();
  for (const file of readdirSync(folder).filter((name) => /\.(xlsx|html?)$/.test(name))) {
    await page.setInputFiles('#file-input', join(folder, file));
    await page.waitForFunction((name) => window.SA._loadedFileName === name, file);
    const { earned, grown, period, name } = await page.evaluate(() => {
      const { trades, summary } = window.SA;
      const last = trades.toSorted((a, b) => a.exit_time.localeCompare(b.exit_time)).at(-1);
      return {
        earned: trades.reduce((total, { pnl }) => total + pnl, summary.commission ?? 0),
        grown: (last?.balance ?? summary.deposit!) - summary.deposit!,
        period: summary.period!,
        name: summary.symbol,
      };
    });
    assert.equal(earned.toFixed(2), grown.toFixed(2), file);
    assert.ok(name, file);
    if (file.startsWith('tester')) assert.match(period, /^[MH]\d+ \(\d{4}\.\d\d\.\d\d - /, file);
  }
});
