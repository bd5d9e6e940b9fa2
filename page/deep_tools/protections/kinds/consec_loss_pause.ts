import { fillTemplate } from '../../../ea_codegen/mql';
import { mqlPattern } from '../../../strategy/mql_pattern';
import type { Protection } from '../protection';
import closedTrade from './closed_trade.mqh';
import code from './consec_loss_pause.mqh';

const HANDLER = `
// [BLUEPRINT] OnTradeTransaction — tracks closed deals for consecutive loss counter
void OnTradeTransaction(const MqlTradeTransaction &trans, const MqlTradeRequest &request, const MqlTradeResult &result)
{
${fillTemplate(closedTrade, { trans: 'trans' })}}
`;

const TRANSACTION = mqlPattern(/MqlTradeTransaction\s*&\s*(\w+)[^{}]*$/);

export const consecLossPause: Protection = {
  id: 'consec_loss_pause',
  priority: 'medium',
  category: 'Risk Management',
  offered: (expert) => !expert.mentions('ConsecutiveLoss', 'consecLoss', 'lossPause', 'pauseAfterLoss'),
  card: (_, { shape }) => ({
    title: 'Consecutive Loss Pause — Halt after 3 losses',
    desc: 'Pause opening new trades for a configurable time after N consecutive losses. Prevents compounding losses during adverse conditions.',
    impact: 'Reduces loss clustering on bad market days',
    note: shape.hasBrain
      ? 'Safe — Virar toggle D already blocks entries on adverse score; this adds a count-based layer'
      : undefined,
  }),
  group: 'Consecutive Loss Pause',
  inputs: () => [
    { type: 'bool', name: 'UseConsecLossPause', value: 'true', caption: 'Pause after N consecutive losses' },
    { type: 'int', name: 'ConsecLossLimit', value: '3', caption: 'Consecutive losses before pause' },
    { type: 'int', name: 'ConsecLossPauseMin', value: '60', caption: 'Pause duration in minutes' },
  ],
  code: ({ source }) => (source.defines('OnTradeTransaction') ? code : code + HANDLER),
  guard: () => 'if(!IsConsecLossPauseOK()) return;  // [BLUEPRINT] consecutive loss pause',
  needsMagic: true,
  insertions({ source }) {
    if (!source.defines('OnTradeTransaction')) return [];
    const handler = source.body('OnTradeTransaction');
    const trans = handler && TRANSACTION.exec(source.code.slice(0, handler.start - 1))?.[1];
    if (!trans) return 'the source has an OnTradeTransaction that cannot be added to';
    return [{ at: handler.start, lines: fillTemplate(closedTrade, { trans }).trimEnd() }];
  },
};
