import type { Growth } from '../../../report_analysis/figures/growing_lots';
import { hasSignalExits } from '../../../report_analysis/figures/stops';
import type { Analysis } from '../../../report_analysis/types';
import { oncePerSource } from '../reading/once_per_source';
import type { SourceView } from '../reading/view';
import { entryPlaces } from './entry_places';
import { gatePlaces } from './gate_places';
import { managementIn, whyNoGate } from './tick';
import { doesOpen, placesOrders, showsCloses } from './trading';

/** Lines that end the tick, or an entry check, while no new trades are wanted: where they go, and what rests with them. */
export interface Guards {
  places: readonly number[];
  /** Why there are none. */
  missing?: string;
  /** What looks after open positions above them. */
  above: readonly string[];
  /** They keep closes and stops waiting, too, or what stands in other files or looks like new trades and may be that. */
  stopsExits?: 'seen' | 'unread' | 'hidden';
  /** The source opens trades, and nothing in it closes them. */
  hasNoCloses?: boolean;
  /** Pending orders fill whatever a guard says, and nobody deletes them while it blocks. */
  leavesOrders: boolean;
}

/** `theirs` is the same source without what was added to it before. */
export function findGuards(source: SourceView, theirs: SourceView): Guards {
  const none = { places: [], above: [], leavesOrders: false };
  const tick = source.body('OnTick');
  const own = entryPlaces(source);
  if (own.length) {
    const [before = ''] = tick
      ? source.code.slice(tick.start, tick.end).split(/\bCheck(?:Buy|Sell|Grid)Entry\s*\(/)
      : [];
    return { ...none, places: own, above: managementIn(before) };
  }
  const missing = whyNoGate(theirs);
  if (missing || !tick) return { ...none, missing };
  const found = gatePlaces(source, theirs, tick);
  return {
    ...found,
    above: managementIn(theirs.code.slice(tick.start, Math.min(...found.places, tick.end))),
    leavesOrders: placesOrders(theirs.code),
    hasNoCloses: doesOpen(theirs, tick) && !showsCloses(theirs),
  };
}

/** Those of a source as it stands. */
export const guardsOf = oncePerSource((source) => findGuards(source, source));

/**
 * The same with what a report shows. Where nothing in a source closes the trades that were closed, orders the other way
 * may do so, as on netting accounts: they look like new trades.
 */
export const inReport = (guards: Guards, { trades, summary }: Pick<Analysis, 'trades' | 'summary'>): Guards =>
  guards.hasNoCloses && !summary._isHedging && hasSignalExits(trades) ? { ...guards, stopsExits: 'hidden' } : guards;

const NOTHING_CLOSES = 'Nothing in this source closes trades, yet they were closed: if its new orders do so,';

const STOPPED = {
  seen: "While it blocks, the EA's own exits rest, too.",
  unread: 'Parts of this EA stand in other files: exits there would rest while it blocks.',
  hidden: `${NOTHING_CLOSES} these exits rest while it blocks.`,
} as const;

/**
 * What a trader has to know of a guard before it is switched on: it starts off where there is something. `growth` is
 * that of the lots in the report.
 */
export const drawbackOf = (
  { stopsExits, leavesOrders }: Pick<Guards, 'stopsExits'> & Partial<Guards>,
  growth?: Growth,
): string | undefined =>
  [
    stopsExits && STOPPED[stopsExits],
    growth === 'cover' && 'Each new trade covers the open ones, which stay without it while this blocks.',
    leavesOrders && 'Pending orders that were placed before can still fill while it blocks.',
  ]
    .filter(Boolean)
    .join(' ') || undefined;

/** The same of what closes or stops each trade for itself. */
export function drawbackOfSingleExits({ stopsExits }: Guards, growth?: Growth): string | undefined {
  if (growth) return 'Its lots grow from one open trade to the next: closing one alone makes room for a larger one.';
  return stopsExits === 'hidden' ? `${NOTHING_CLOSES} they open another where a trade is closed already.` : undefined;
}
