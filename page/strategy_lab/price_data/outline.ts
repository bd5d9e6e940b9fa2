/** What the page knows of a price file's bars. All of them are the engine's affair. */
import { atOnce, type Steps } from '../../base/give_way';
import { packedBars } from './packed_header';
import { textBars } from './text_bars';
import type { Bar, Outline, PriceFile } from './types';

/** Nothing for a file without prices. */
export const outlineOf = (file: PriceFile): Outline | undefined => file.outline ?? atOnce(lookInto(file));

/** Of a text that is not in the order of time this takes a while: all of it has to be read. */
export function* lookInto(file: PriceFile): Steps<Outline | undefined> {
  file.outline ??= yield* draw('text' in file ? textBars(file.text) : packedBars(file.bytes));
  return file.outline;
}

function* draw(bars: Iterable<Bar>): Steps<Outline | undefined> {
  const times: number[] = [];
  const decimals: number[] = [];
  const spreads = new Set<number>();
  let cheapest = Number.POSITIVE_INFINITY;
  for (const { time, prices, spread = 0 } of bars) {
    yield;
    times.push(time);
    spreads.add(spread);
    cheapest = Math.min(cheapest, prices[0]!);
    for (const price of prices) {
      const digits = decimalsOf(price);
      decimals[digits] = (decimals[digits] ?? 0) + 1;
    }
  }
  if (!times.length) return undefined;
  const inOrder = Float64Array.from(times).sort();
  return {
    first: inOrder[0]!,
    last: inOrder.at(-1)!,
    distance: commonestDistance(inOrder),
    cheapest,
    decimals,
    // A broker whose last decimal is always 0 has spreads in tens.
    spreadsInTens: spreads.size > 2 && [...spreads].every((spread) => spread % 10 === 0),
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

/** A number of 32 bits is that far from the price it stands for. */
const NOISE = 2 ** -24;

/** How many a price needs: the value tells, not how it is written. */
function decimalsOf(price: number): number {
  let digits = 0;
  for (let steps = price; Math.abs(steps - Math.round(steps)) > steps * NOISE; steps *= 10) digits++;
  return digits;
}
