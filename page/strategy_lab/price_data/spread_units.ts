/** What a spread of 1 in a text export costs: a step of the broker's price, unless the column holds prices itself. */
import { unitClass } from '../../strategy/units';
import type { Outline, Writing } from './types';

/** Both as price distances. */
export interface SpreadUnit {
  unit: number;
  /** In which the broker counts. */
  point: number;
}

export interface SpreadUnits {
  /** The file's usual spread. Nothing where it has none. */
  usual?: number;
  /** Nothing where only the trader can tell. */
  taken?: SpreadUnit;
  /** What he can choose of, where the file leaves a doubt. */
  possible: readonly SpreadUnit[];
}

interface Quoting {
  symbols: RegExp;
  /** The most decimals that brokers give its prices. */
  digits: number;
  /** From a raw account's to a costly one's. */
  spread: readonly [least: number, most: number];
  /** Where prices have grown manifold, spreads are told as a share of them. */
  isShare?: true;
}

/** The first that fits counts. */
const QUOTING: readonly Quoting[] = [
  { symbols: /^XAU/, digits: 3, spread: [0.05, 1] },
  { symbols: /^XAG/, digits: 4, spread: [0.005, 0.1] },
  { symbols: /^BTC/, digits: 3, spread: [0.00002, 0.0008], isShare: true },
  { symbols: /^ETH/, digits: 3, spread: [0.0001, 0.003], isShare: true },
  { symbols: /^LTC/, digits: 3, spread: [0.0005, 0.02], isShare: true },
  { symbols: /^US30/, digits: 2, spread: [0.5, 10] },
  { symbols: /^(US500|SPX500)/, digits: 2, spread: [0.1, 2] },
  { symbols: /^(US100|USTEC|NAS100)/, digits: 2, spread: [0.3, 6] },
  { symbols: /SEK|NOK|MXN|ZAR|TRY|PLN|CZK|HUF|RUB|ILS|THB/, digits: 5, spread: [0.0001, 0.002], isShare: true },
  { symbols: /HKD|DKK|CNH/, digits: 5, spread: [0.00003, 0.0006], isShare: true },
  { symbols: /JPY/, digits: 3, spread: [0.005, 0.05] },
  { symbols: /^/, digits: 5, spread: [0.00005, 0.0005] },
];

const quotingOf = (symbol: string): Quoting => QUOTING.find(({ symbols }) => symbols.test(symbol))!;

/** How many times such a spread is too cheap or too dear to be usual; 1 where it is not. */
export function strangeness(cost: number, symbol: string, { cheapest, dearest }: Outline): number {
  const { spread, isShare } = quotingOf(symbol);
  const [least, most] = spread;
  const price = isShare ? (cheapest + dearest) / 2 : 1;
  const exact = Number(cost.toPrecision(6));
  return Math.max(1, (least * price) / exact, exact / (most * price));
}

/** Whatever is stranger than that stands for something else. */
const STRANGEST = 10;
/** From here on even the points of a raw account are doubtful. */
const DOUBTFUL = 2;

const pointOf = (digits: number): SpreadUnit => ({ unit: Number(`1e-${digits}`), point: Number(`1e-${digits}`) });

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

export function spreadUnits(symbol: string, outline: Outline, writing: Writing): SpreadUnits {
  const digits = possibleDigits(writing, quotingOf(symbol).digits);
  const likely = pointOf(likelyDigits(writing, digits, unitClass(symbol).decimals[0]));
  const { spreads } = writing;
  if (!spreads) return { taken: likely, possible: [] };

  const { usual, areWhole, areInOnes } = spreads;
  const answer = (possible: SpreadUnit[], best?: SpreadUnit): SpreadUnits => {
    const chosen = possible.find(({ unit }) => unit === outline.spreadUnit);
    return possible.length > 1
      ? { usual, taken: chosen ?? best, possible }
      : { usual, taken: possible[0], possible: [] };
  };
  const strange = ({ unit }: SpreadUnit) => strangeness(usual * unit, symbol, outline);
  const points = digits.map(pointOf);
  const coarsest = points[0]!;
  const inPrice = { unit: 1, point: likely.point };
  if (areWhole) {
    // The terminal writes points, but hardly any broker charges next to nothing.
    if (strange(inPrice) === 1 && points.every((one) => strange(one) > DOUBTFUL)) return answer([coarsest, inPrice]);
    // Spreads that end in any digit are no multiples of a step that the prices never take.
    if (points.length === 1 || (areInOnes && strange(coarsest) === 1)) return answer([coarsest]);
  }
  const all = areWhole || coarsest.unit === 1 ? points : [...points, inPrice];
  const near = all.filter((one) => strange(one) <= STRANGEST);
  const isWritten = ({ unit }: SpreadUnit) => writing.fewest === writing.most && unit === likely.unit;
  const [best, other] = near.filter((one) => strange(one) < (isWritten(one) ? DOUBTFUL : 1.001));
  const [nearest] = all.toSorted((a, b) => strange(a) - strange(b));
  return answer(near.length ? near : [nearest!], other ? undefined : best);
}
