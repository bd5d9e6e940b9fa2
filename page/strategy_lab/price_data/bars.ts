/** What the page reads of a price file: some bars, from its first to its last. All of them are the engine's affair. */
import { packedBars } from './packed_header';
import { textBars } from './text_bars';
import type { Bar, PriceFile } from './types';

/** A text that is not in order takes seconds to read, and several ask for its bars. */
const known = new WeakMap<PriceFile, readonly Bar[]>();

/** In the order of time. None of a file without prices. */
export function someBars(file: PriceFile): readonly Bar[] {
  const bars = known.get(file) ?? ('text' in file ? textBars(file.text) : packedBars(file.bytes));
  known.set(file, bars);
  return bars;
}
