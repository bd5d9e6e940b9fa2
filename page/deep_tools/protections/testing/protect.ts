/** For tests: a backtest that asks for the protections, and `protect`, which puts them into a source. */
import { trades } from '../../../report_analysis/testing/sample_trades';
import type { Summary, Trade } from '../../../report_analysis/types';
import { profileOf } from '../../report/profile';
import { FIRST, LAST } from '../kinds/index';
import { patch } from '../patcher';
import type { PatchedSource } from '../plan_item';
import type { Findings } from '../protection';

/** Makes equal trades. All closed at their target, since the sources in these tests have no exits of their own. */
const each = (count: number, trade: Partial<Trade>) =>
  Array.from({ length: count }, () => ({ exit_comments: 'tp', ...trade }));
const report: Findings['report'] = {
  trades: trades([
    ...each(8, { hour: 6, pnl: -100, move: -5, hold_min: 300 }),
    ...each(9, { hour: 9, pnl: 100, move: 7.5, hold_min: 100 }),
    ...each(3, { hour: 9, dir: 'sell', pnl: 50, move: 5, hold_min: 100 }),
  ]),
  settings: {},
  summary: { symbol: 'XAUUSD' } as Summary,
};
export const found: Findings = { report, profile: profileOf(report) };

const switched = (on: boolean): Record<string, boolean> =>
  Object.fromEntries([...FIRST, ...LAST].map(({ id }) => [id, on]));

export const protect = (source: string, switches = switched(true)): PatchedSource => patch(source, found, [], switches);
