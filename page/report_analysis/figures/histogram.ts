import { fixed } from '../../base/format';

export interface Bin {
  /** Lower edge. */
  from: number;
  label: string;
  n: number;
}

const BINS = 30;

/** Counts ascending values in bins of equal width that also cover `marker`; `marked` is the marker's bin. */
export function histogram(sorted: ArrayLike<number>, marker: number): { bins: Bin[]; marked: number } {
  const low = Math.min(sorted[0] ?? marker, marker);
  const high = Math.max(sorted[sorted.length - 1] ?? marker, marker);
  const width = (high - low) / BINS || 1;
  const binOf = (value: number) => Math.min(Math.max(Math.floor((value - low) / width), 0), BINS - 1);
  const bins = Array.from({ length: BINS }, (_, at): Bin => {
    const from = low + at * width;
    return { from, label: fixed(from, width < 1 ? 1 : 0), n: 0 };
  });
  for (let at = 0; at < sorted.length; at++) bins[binOf(sorted[at]!)]!.n++;
  return { bins, marked: binOf(marker) };
}
