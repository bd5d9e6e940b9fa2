/** What a spread of 1 in a text export costs: a step of the broker's price, unless the column holds prices itself. */
import { isGold, isPair, unitClass, unitSize } from '../../strategy/units';
import { quotingOf, strangeness } from './quoting';
import type { Outline, Writing } from './types';

/** Both as price distances. */
interface SpreadUnit {
  unit: number;
  /** In which the broker counts. */
  point: number;
}

export interface SpreadUnits {
  /** The file's usual spread. Nothing where it has none. */
  usual?: number;
  /** Nothing where only the trader can tell. */
  taken?: SpreadUnit;
  /** As far as the prices tell it. */
  likely: SpreadUnit;
  /** What he can choose of, where the file leaves a doubt. */
  possible: readonly SpreadUnit[];
  /** He has chosen. */
  isAnswered?: boolean;
}

type Spreads = NonNullable<Writing['spreads']>;

/** Whatever is stranger than that stands for something else. */
const STRANGEST = 10;
/** From here on even the points of a raw account are doubtful. */
const DOUBTFUL = 2;

export const pointOf = (digits: number): number => Number(`1e-${digits}`);

/** In fewer prices all may end alike by chance. */
const ENOUGH = 40;

/**
 * With how many decimals the broker may quote, the fewest first. The terminal writes them all, so they are certain where
 * prices need the last one. A program may have dropped zeros or added some; without any decimal both look alike.
 */
function possibleDigits({ prices, fewest, most, needed }: Writing, finest: number): number[] {
  if (fewest === most && needed === most && most && prices >= ENOUGH) return [most];
  return Array.from({ length: Math.max(1, finest - needed + 1) }, (_, more) => needed + more);
}

/** Where no spread tells. */
function likelyDigits({ fewest, most }: Writing, digits: readonly number[], usual: number): number {
  if (fewest === most && digits.includes(most)) return most;
  return digits.includes(usual) ? usual : digits[0]!;
}

interface Reading extends SpreadUnit {
  /** How many times the file's spread is too cheap or too dear by it; 1 where it is usual. */
  strange: number;
  /** As the terminal would have written it. */
  isPlain: boolean;
}

/** All that the column may hold and, unless the trader has to tell, what it most likely holds. */
function weigh(
  points: readonly Reading[],
  inPips: Reading | undefined,
  inPrice: Reading,
  { areWhole, areInOnes }: Spreads,
): { possible: readonly Reading[]; best?: Reading } {
  const [coarsest] = points as [Reading];
  if (!areWhole) {
    // 1.2 is a usual spread in pips, and a raw account's average in points.
    const isUsual = points.some(({ strange }) => strange === 1);
    if (!isUsual && inPips && inPips.strange < DOUBTFUL) return { possible: [coarsest, inPips] };
  } else {
    // The terminal writes points, but hardly any broker charges next to nothing.
    const isFree = points.every(({ strange }) => strange > (points.length > 1 ? 1 : DOUBTFUL));
    if (isFree && inPrice.strange === 1) return { possible: [coarsest, inPrice] };
    // Spreads that end in any digit are no multiples of a step that the prices never take. Nor did anybody add zeros
    // where none stand.
    const isLikely = areInOnes ? coarsest.strange < DOUBTFUL : coarsest.isPlain && coarsest.strange === 1;
    if (points.length === 1 || isLikely) return { possible: [coarsest], best: coarsest };
  }
  const all = areWhole || coarsest.unit === 1 ? points : [...points, inPrice];
  const near = all.filter(({ strange }) => strange <= STRANGEST);
  const isUsual = (one: Reading) => one.strange === 1 || (one.isPlain && one.strange < DOUBTFUL);
  const usual = near.filter((one) => isUsual(one) || (areWhole && areInOnes && one === coarsest));
  const [nearest] = all.toSorted((a, b) => a.strange - b.strange);
  if (near.length < 2) return { possible: [nearest!], best: nearest };
  return { possible: near, best: usual.length === 1 ? usual[0] : undefined };
}

export function spreadUnits(symbol: string, outline: Outline, writing: Writing): SpreadUnits {
  const [usualDigits] = unitClass(symbol).decimals;
  const digits = possibleDigits(writing, quotingOf(symbol).digits);
  const likelyPoint = pointOf(likelyDigits(writing, digits, usualDigits));
  const likely = { unit: likelyPoint, point: likelyPoint };
  const { spreads, fewest, most } = writing;
  if (!spreads) return { taken: likely, likely, possible: [] };
  const { usual } = spreads;
  const reading = (unit: number, point = unit): Reading => ({
    unit,
    point,
    strange: strangeness(usual * unit, symbol, outline),
    isPlain: fewest === most && unit === likelyPoint,
  });
  const points = digits.map((count) => reading(pointOf(count)));
  const inPips = isPair(symbol) ? reading(unitSize(symbol, usualDigits), likelyPoint) : undefined;
  const inPrice = reading(1, likelyPoint);
  // A raw account has spreads of 1; nobody pays whole dollars.
  if (isGold(symbol) && spreads.areWhole) inPrice.strange = Number.POSITIVE_INFINITY;
  const { possible, best } = weigh(points, inPips, inPrice, spreads);
  const chosen = possible.find(({ unit }) => unit === outline.spreadUnit);
  return {
    usual,
    taken: chosen ?? best,
    likely,
    possible: possible.length > 1 ? possible : [],
    isAnswered: Boolean(chosen),
  };
}
