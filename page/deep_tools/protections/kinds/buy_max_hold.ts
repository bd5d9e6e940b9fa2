import { money, several } from '../../../base/format';
import { heldLonger } from '../../../report_analysis/figures/times';
import type { Profile } from '../../report/profile';
import type { Protection } from '../protection';
import code from './buy_max_hold.mqh';

function lateWinners({ buys, maxHoldProtectMin }: Profile): string | false {
  const { n, net } = heldLonger(buys, maxHoldProtectMin).wins;
  return (
    n > 0 &&
    `${several(n, 'BUY trade')} held longer won ${money(net)} in the end: the limit closes such trades, too, if they stand in loss by then`
  );
}

const targeted = ({ buys, buyLosses, maxHoldProtectMin }: Profile): string =>
  `Targets the losing BUY trades that were held longer than that: ${heldLonger(buys, maxHoldProtectMin).losses.n} of ${buyLosses.length} in this report.`;

export const buyMaxHold: Protection = {
  id: 'buy_max_hold',
  priority: 'high',
  category: 'Risk Management',
  offered: (_, { profile }) => profile.buyNeedsProtection && profile.maxHoldProtectMin > 0,
  isPresent: (expert) => expert.mentions('BuyMaxHoldMinutes', 'CheckBuyMaxHold', 'MaxHoldMinutes', 'UseBuyMaxHold'),
  card: ({ profile }, { shape }) => ({
    title: `BUY Max-Hold Protection — ${profile.maxHoldProtectMin} min / $${profile.maxLossDollar}`,
    desc: `Close BUY positions that are held too long AND in loss. ${targeted(profile)}`,
    impact: 'Cuts unlimited drawdown exposure on stuck positions',
    note: [shape.hasBrain && 'Safe — Brain_OnTick manages its own positions by magic number', lateWinners(profile)]
      .filter(Boolean)
      .join('. '),
  }),
  group: 'BUY Protection',
  inputs: ({ profile }) => [
    { type: 'bool', name: 'UseBuyMaxHold', value: 'true', caption: 'Close stuck BUY positions' },
    {
      type: 'int',
      name: 'BuyMaxHoldMinutes',
      value: String(profile.maxHoldProtectMin),
      caption: 'Max hold time (minutes)',
    },
    {
      type: 'double',
      name: 'BuyMaxLossUSD',
      value: String(profile.maxLossDollar),
      caption: 'Close if floating loss exceeds this',
    },
  ],
  code,
  watchesChart: true,
  exitsSingly: true,
  call: 'CheckBuyMaxHold();  // [BLUEPRINT] close stuck BUY positions',
};
