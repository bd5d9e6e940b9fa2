import { hasTimeFilter } from '../../ea_codegen/features/trading_time/trading_time';
import type { Strategy } from '../../strategy/read_strategy';
import { isCoin } from '../../strategy/units';

const DAYS = [
  { key: 'saturday', name: 'Saturday' },
  { key: 'sunday', name: 'Sunday' },
] as const;

/**
 * Coins are traded at weekends, and the form begins with both days unticked. Whoever closes all on Friday wants to rest
 * then.
 */
export function weekendNotice({ symbol, timeFilters }: Strategy) {
  const unticked = DAYS.filter(({ key }) => !timeFilters.days[key]);
  if (!isCoin(symbol) || !unticked.length || timeFilters.fridayClose.enabled) return [];
  const does = hasTimeFilter(timeFilters)
    ? 'this EA reads neither entry nor exit conditions'
    : 'this EA trades, though they are not ticked. To keep it out, switch on another time filter, such as a session';
  return [
    {
      subjects: unticked.map(({ name }) => ({ name, place: `#trade${name}` })),
      says: `: where ${symbol} is traded then, ${does}.`,
    },
  ];
}
