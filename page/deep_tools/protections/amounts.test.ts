import assert from 'node:assert/strict';
import { test } from 'node:test';
import { trades } from '../../report_analysis/testing/sample_trades';
import type { Summary, Trade } from '../../report_analysis/types';
import { profileOf } from '../report/profile';
import { gridExposureCap } from './kinds/grid_exposure_cap';

/** What the plan proposes for an account: the cap of a grid's open loss. */
const CASES: [name: string, deposit: number | undefined, cap: string][] = [
  ['dollars', 10_000, '2000.0'],
  ['an unknown account', undefined, '2000.0'],
  ['a small account', 30, '6.0'],
  ['an odd deposit', 5000.37, '1000.0'],
  ['yen', 1_000_000, '200000.0'],
];
for (const [name, deposit, cap] of CASES)
  test(`amounts of money fit the account: ${name}`, () => {
    const report = {
      trades: trades([{ pnl: 5 }] satisfies Partial<Trade>[]),
      settings: {},
      summary: { deposit } as Summary,
    };
    const found = { report, profile: profileOf(report) };
    assert.equal(gridExposureCap.inputs!(found)[1]!.value, cap);
  });
