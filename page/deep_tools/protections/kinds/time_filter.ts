import { money } from '../../../base/format';
import { unquoted } from '../../../mql_tools/source/changes/typed_value';
import { blockedIn } from '../../../mql_tools/source/findings/gates';
import { lostInBlockedHours, whyBlocked } from '../../report/blocked_hours';
import { hourList } from '../../report/blocked_lists';
import type { Profile } from '../../report/profile';
import type { Expert } from '../../source/expert';
import type { Protection } from '../protection';
import code from './time_filter.mqh';

const hoursOf = ({ blockHours }: Profile): string => blockHours.join();

const isPresent = ({ mentions }: Expert): boolean =>
  mentions('IsTradingHourAllowed', 'BlockedHours', 'EnableTimeFilter');

/**
 * Names the hours that the source already blocks, and the suggested ones that are missing. Gates of the optimiser and
 * the simulator list their hours in the code, other filters in an input.
 */
function comparison({ source }: Expert, { blockHours }: Profile): string {
  const listed = hourList(blockedIn(source, 'hours') ?? unquoted(source.input('BlockedHours')?.value ?? '?'));
  if (!listed) return 'Compare the hours: those of its filter cannot be read here';
  const missing = blockHours.filter((hour) => !listed.includes(hour));
  return `Hours in its filter: ${listed.join() || 'none'}${missing.length ? `; missing: ${missing}` : ''}`;
}

export const timeFilter: Protection = {
  id: 'time_filter',
  priority: 'critical',
  category: 'Entry Filter',
  offered: (_, { profile }) => profile.blockHours.length > 0,
  isPresent,
  presentNote: (expert, { profile }) => comparison(expert, profile),
  card: ({ profile }) => ({
    title: `Time Filter — Block Hours ${hoursOf(profile)}`,
    desc: `${profile.blockHours.length} hours blocked. ${whyBlocked(profile)}`,
    impact: lostInBlockedHours(profile) ? `${money(lostInBlockedHours(profile))} estimated P&L recovery` : undefined,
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
