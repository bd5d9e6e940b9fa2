import { hourName, money, sum } from '../../base/format';
import type { Profile } from './profile';

type Hours = Pick<Profile, 'blockHours' | '_byHour'>;

const losing = ({ blockHours, _byHour }: Hours): number[] => blockHours.filter((hour) => _byHour[hour]!.net < 0);

/** What the blocked hours lost: an amount above 0, or 0. */
export const lostInBlockedHours = (profile: Hours): number =>
  -sum(losing(profile).map((hour) => profile._byHour[hour]!.net));

/**
 * Says why hours are blocked. Some lost money. Others were blocked in this backtest already, and the few trades in them
 * say nothing.
 */
export function whyBlocked(profile: Hours): string {
  const lost = losing(profile);
  const earlier = profile.blockHours.filter((hour) => !lost.includes(hour));
  return [
    lost.length > 0 &&
      `These hours have <25% WR with negative cumulative P&L of ${money(-lostInBlockedHours(profile))}.`,
    earlier.length > 0 && `Already blocked in this backtest: ${earlier.map(hourName).join(', ')}.`,
  ]
    .filter(Boolean)
    .join(' ');
}
