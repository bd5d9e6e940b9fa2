/** What the page reads of a price file: some bars, from its first to its last. All of them are the engine's affair. */
import { packedBars } from './packed_header';
import { textBars } from './text_bars';
import type { Bar, PriceFile } from './types';

/** In the order of the file. None of a file without prices. */
export const someBars = (file: PriceFile): Bar[] => ('text' in file ? textBars(file.text) : packedBars(file.bytes));
