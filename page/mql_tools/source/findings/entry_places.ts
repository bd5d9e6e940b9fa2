import { matchAt } from '../reading/match_at';
import type { SourceView } from '../reading/view';
import { isULVRGeneratedCode } from './own_source';

/** Where the Expert Advisors of this application open trades. */
const ENTRIES = ['CheckBuyEntry', 'CheckSellEntry', 'CheckGridEntry'];

/** In earlier sources a grid ends here. It must end in blocked hours too, or it would go on behind them. */
const ENDS_GRID = /\s*EndGridWithoutPositions\s*\([^;]*;/y;

/**
 * The positions behind which a gate keeps new trades away (see `insertLines`), while open ones are managed and closed
 * as ever. The last one comes first: who inserts in this order finds the others where they were. Empty for sources
 * that open their trades elsewhere.
 */
export function entryPlaces(source: SourceView): number[] {
  // Functions of another author may have these names, and return a value.
  if (!isULVRGeneratedCode(source.text)) return [];
  return ENTRIES.flatMap((name) => {
    const start = source.body(name)?.start;
    if (start === undefined) return [];
    return start + (matchAt(ENDS_GRID, source.code, start)?.[0].length ?? 0);
  }).sort((a, b) => b - a);
}
