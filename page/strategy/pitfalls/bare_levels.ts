import type { Strategy } from '../read_strategy';
import { MOST_LEVELS } from '../records';
import type { Side } from '../sides';

/** What the grid levels without a stop can open on a side, if there are any. `first` is the index of their first tier. */
export function bareLevels({ positionManagement }: Strategy, side: Side) {
  const { enabled, [`${side}Grid` as const]: grid } = positionManagement.gridTrading;
  const bare = { first: -1, positions: 0, lots: 0 };
  let room = MOST_LEVELS;
  for (const [index, { count, lotSize, sl1 }] of (enabled ? grid.tiers : []).entries()) {
    const kept = Math.min(count, room);
    room -= kept;
    if (sl1 > 0 || !kept) continue;
    if (bare.first < 0) bare.first = index;
    bare.positions += kept;
    bare.lots += kept * lotSize;
  }
  return bare.positions ? bare : undefined;
}
