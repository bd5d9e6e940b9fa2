import type { Protection } from '../protection';
import code from './equity_protection.mqh';

export const equityProtection: Protection = {
  id: 'equity_protection',
  priority: 'high',
  category: 'Risk Management',
  offered: (expert, { profile }) =>
    profile.buyLosses.length > 5 &&
    !expert.mentions('MaxDrawdownPercent', 'EquityProtect', 'tradingDisabled', 'MaxDrawdown'),
  card: (_, { shape }) => ({
    title: 'Equity Drawdown Protection — Halt at 25%',
    desc: 'Stop opening new trades when account equity drawdown exceeds the threshold. It counts only what open trades lose, and closes none of them.',
    impact: 'No new trades during a deep open loss — closes nothing',
    note: shape.hasBrain
      ? 'Safe — Virar uses its own adaptive score, this is a separate account-level guard'
      : undefined,
  }),
  group: 'Equity Protection',
  inputs: () => [
    { type: 'bool', name: 'UseEquityProtection', value: 'true', caption: 'Halt EA if drawdown exceeds limit' },
    { type: 'double', name: 'MaxDrawdownPct', value: '25.0', caption: 'Max allowed drawdown % before halt' },
  ],
  code,
  guard: () => 'if(!IsEquityProtected()) return;  // [BLUEPRINT] halt on drawdown limit',
};
