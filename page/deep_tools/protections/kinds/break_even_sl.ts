import type { Findings, Protection } from '../protection';
import code from './break_even_sl.mqh';

const activationOf = ({ profile }: Findings): number => (profile.trailAct > 0 ? Math.round(profile.trailAct / 2) : 80);

export const breakEvenSl: Protection = {
  id: 'break_even_sl',
  priority: 'medium',
  category: 'Trade Management',
  offered: ({ shape, mentions }, { profile }) =>
    shape.hasPositionLoop && profile.buys.length > 0 && !mentions('BreakEven', 'BEPrice', 'beSet'),
  card: (found, { shape }) => ({
    title: `Break-Even SL — Lock at cost after ${activationOf(found)} pts`,
    desc: `Move SL to entry price once a trade is ${activationOf(found)} pts in profit. A gap in the price can still close it with a loss.`,
    impact: 'The stop moves to the entry price',
    note: shape.hasBrain
      ? 'Safe — Virar journey manager handles its own BE logic independently'
      : shape.hasGrid
        ? 'Applied per position — grid structure preserved'
        : undefined,
  }),
  group: 'Break-Even SL',
  inputs: (found) => [
    { type: 'bool', name: 'UseBreakEven', value: 'true', caption: 'Move SL to entry after profit threshold' },
    {
      type: 'int',
      name: 'BreakEvenActivatePts',
      value: String(activationOf(found)),
      caption: 'Points profit to trigger BE',
    },
  ],
  code,
  watchesChart: true,
  exitsSingly: true,
  call: 'ManageBreakEven();  // [BLUEPRINT] break-even SL management',
};
