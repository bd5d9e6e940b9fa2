import assert from 'node:assert/strict';
import { test } from 'node:test';
import { results } from '../../report_analysis/testing/sample_trades';
import type { Summary } from '../../report_analysis/types';
import { profileOf } from '../report/profile';
import { dailyLoss } from './kinds/daily_loss';
import { gridExposureCap } from './kinds/grid_exposure_cap';

/**
 * What the plan proposes: the cap of a grid, the limit of a day, and the loss at which a BUY that is held too long is
 * closed. No trade lost; the last amount is for BUYs that lost 8 on average.
 */
const CASES: [name: string, deposit: number | undefined, amounts: [string, string, number, number]][] = [
  ['dollars', 10_000, ['2000.0', '1500', 250, 200]],
  ['an unknown account', undefined, ['2000.0', '1500', 250, 200]],
  ['a large one', 100_000, ['20000.0', '15000', 2500, 200]],
  ['a small one', 500, ['100.0', '75', 13, 10]],
  ['an odd deposit', 5000.37, ['1000.0', '750', 125, 100]],
  ['yen', 1_000_000, ['200000.0', '150000', 25_000, 200]],
];
for (const [name, deposit, amounts] of CASES)
  test(`amounts of money fit the account: ${name}`, () => {
    const after = (...pnls: number[]) => {
      const report = { trades: results(...pnls), settings: {}, summary: { deposit } as Summary };
      return { report, profile: profileOf(report) };
    };
    const found = after(5);
    const [cap, limit] = [gridExposureCap, dailyLoss].map(({ inputs }) => inputs!(found)[1]!.value);
    assert.deepEqual([cap, limit, found.profile.maxLossDollar, after(5, -8).profile.maxLossDollar], amounts);
  });
