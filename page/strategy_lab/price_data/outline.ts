/** What the page needs to know about a price file's bars. Some of them are usually enough for it. */
import { atOnce, type Steps } from '../../base/give_way';
import { packedBars } from './packed_header';
import { textBars } from './text_bars';
import type { Bar, Outline, PriceFile } from './types';
import { writingObserver } from './writing';

/** Nothing for a file without prices. */
export const outlineOf = (file: PriceFile): Outline | undefined => file.outline ?? atOnce(lookInto(file));

/** Finds the outline in steps: a text that is not sorted by time takes a while, since all of it has to be read. */
export function* lookInto(file: PriceFile): Steps<Outline | undefined> {
  file.outline ??= yield* draw('text' in file ? textBars(file.text) : packedBars(file.bytes));
  return file.outline;
}

const MANY = 5000;
const FEW = 50;

function* draw(bars: Iterable<Bar>): Steps<Outline | undefined> {
  const times: number[] = [];
  const { see, writing } = writingObserver();
  let [cheapest, dearest] = [Number.POSITIVE_INFINITY, 0];
  for (const bar of bars) {
    yield;
    // All bars of an unsorted text are read, for its first and last day, but only some show how numbers are written.
    if (times.length < MANY || times.length % FEW === 0) see(bar);
    times.push(bar.time);
    const [open] = bar.prices as [number];
    if (open < cheapest) cheapest = open;
    if (open > dearest) dearest = open;
  }
  if (!times.length) return undefined;
  const inOrder = Float64Array.from(times).sort();
  return {
    first: inOrder[0]!,
    last: inOrder.at(-1)!,
    distance: commonestDistance(inOrder),
    cheapest,
    dearest,
    writing: writing(),
  };
}

function commonestDistance(times: Float64Array): number | undefined {
  const counts = new Map<number, number>();
  for (let at = 1; at < times.length; at++) {
    const distance = times[at]! - times[at - 1]!;
    if (distance) counts.set(distance, (counts.get(distance) ?? 0) + 1);
  }
  return [...counts].sort(([, a], [, b]) => b - a)[0]?.[0];
}
