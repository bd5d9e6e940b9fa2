import { fmt, sum } from '../../../base/format';
import type { Profile } from '../../report/profile';
import type { Protection } from '../protection';
import code from './time_filter.mqh';

const hoursOf = ({ blockHours }: Profile): string => blockHours.join();

export const timeFilter: Protection = {
  id: 'time_filter',
  priority: 'critical',
  category: 'Entry Filter',
  offered: (_, { profile }) => profile.blockHours.length > 0,
  isPresent: (expert) => expert.mentions('IsTradingHourAllowed', 'BlockedHours', 'EnableTimeFilter'),
  card: ({ profile }) => ({
    title: `Time Filter — Block Hours ${hoursOf(profile)}`,
    desc: `${profile.blockHours.length} losing hours blocked. These hours have <25% WR with negative cumulative P&L in your backtest.`,
    impact: `$${fmt(Math.abs(sum(profile.blockHours.map((hour) => profile._byHour[hour]?.net ?? 0))))} estimated P&L recovery`,
  }),
  group: 'Time Filter',
  inputs: ({ profile }) => [
    { type: 'bool', name: 'EnableTimeFilter', value: 'true', caption: 'Block losing trading hours' },
    {
      type: 'string',
      name: 'BlockedHours',
      value: `"${hoursOf(profile)}"`,
      caption: 'Comma-separated hours to skip (server time)',
    },
  ],
  code,
  guard: ({ profile }) => `if(!IsTradingHourAllowed()) return;  // [BLUEPRINT] block hours ${hoursOf(profile)}`,
};
