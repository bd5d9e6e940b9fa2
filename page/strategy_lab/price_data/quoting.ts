/** How brokers quote each kind of symbol, and what spread they usually charge. */
import type { Outline } from './types';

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

export const quotingOf = (symbol: string): Quoting => QUOTING.find(({ symbols }) => symbols.test(symbol))!;

/** What trades usually pay, as price distances. */
export function usualCosts(symbol: string, { cheapest, dearest }: Outline): [least: number, most: number] {
  const { spread, isShare } = quotingOf(symbol);
  const price = isShare ? (cheapest + dearest) / 2 : 1;
  return [spread[0] * price, spread[1] * price];
}

const exact = (cost: number): number => Number(cost.toPrecision(6));

export const isDear = (cost: number, symbol: string, outline: Outline): boolean =>
  exact(cost) > usualCosts(symbol, outline)[1];

/** How many times such a spread is too cheap or too dear to be usual; 1 where it is not. */
export function strangeness(cost: number, symbol: string, outline: Outline): number {
  const [least, most] = usualCosts(symbol, outline);
  return Math.max(1, least / exact(cost), exact(cost) / most);
}
