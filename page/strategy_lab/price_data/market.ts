/** What the prices of a file are prices of, and what they are worth: the engine reckons by it. */
import { CURRENCY } from '../../../bridge/currencies';
import { sum } from '../../base/format';
import { unitClass } from '../../strategy/units';
import { FieldFault, messageOf } from '../fault';
import { outlineOf } from './outline';
import { readPackedHeader } from './packed_header';
import type { Outline, PriceFile } from './types';

const KNOWN = new RegExp(
  `(XAU|XAG|BTC|ETH|LTC|${CURRENCY})(${CURRENCY})|GOLD|SILVER|US30|US500|US100|USTEC|NAS100|SPX500|GER40|DE40|UK100|USOIL|XTIUSD`,
);
/** "PLTR_M5_202501020100_202512302359.csv", as the terminal proposes it. */
const OF_TERMINAL = /^([^_]+)_(?:M\d+|H\d+|DAILY|WEEKLY|MONTHLY)_\d{8}/;

const NICKNAMES: Record<string, string> = { GOLD: 'XAUUSD', SILVER: 'XAGUSD' };

/** Nothing for a file whose name tells none. */
export function symbolIn(fileName: string): string | undefined {
  const name = fileName.toUpperCase();
  const symbol = KNOWN.exec(name)?.[0] ?? OF_TERMINAL.exec(name)?.[1];
  return symbol && (NICKNAMES[symbol] ?? symbol);
}

const isGold = (symbol: string): boolean => /XAU|GOLD/i.test(symbol);

const commonName = (symbol: string): string => symbolIn(symbol) ?? symbol.toUpperCase();

/** Brokers add letters of their own to a symbol. */
export const isSameSymbol = (a: string, b: string): boolean =>
  commonName(a) === commonName(b) || (isGold(a) && isGold(b));

/** The size of one lot, where brokers agree on it. */
const LOTS: readonly (readonly [symbol: RegExp, size: number])[] = [
  [/^XAU/, 100],
  [/^XAG/, 5000],
  [/^(BTC|ETH|LTC|US30|US500|US100|USTEC|NAS100|SPX500)/, 1],
  [new RegExp(`^(${CURRENCY})(${CURRENCY})`), 100_000],
];

/** Settings of a run, under the engine's names for them. */
export interface Market {
  symbol: string;
  /** In which the Lab counts costs: the smallest step of the price at most brokers. */
  point: number;
  /** The file's own, where its broker has another one. */
  quoted_point?: number;
  /** What one lot gains by a point, in dollars. */
  tick_value_per_lot?: number;
  /** The same in the second currency of a pair that begins with the dollar: its price changes it into dollars. */
  tick_value_in_quote?: number;
}

const pointOf = (digits: number): number => Number(`1e-${digits}`);

/**
 * With how many decimals the broker of a text quotes, of the two numbers that its symbol can have. The prices have to
 * speak clearly against the usual number: it changes what all spreads cost.
 */
function quotedDigits([usual, other]: readonly [number, number], { decimals, spreadsInTens }: Outline): number {
  const [coarse, fine] = [Math.min(usual, other), Math.max(usual, other)];
  const finer = sum(decimals.slice(coarse + 1)) / sum(decimals);
  return spreadsInTens || finer > (usual === fine ? 0.1 : 0.6) ? fine : coarse;
}

/** In dollars. Cheaper prices in a file that names no symbol are another one's. */
const CHEAPEST_GOLD = 200;

const symbolInside = (file: PriceFile): string | undefined =>
  'bytes' in file ? symbolIn(readPackedHeader(file.bytes)?.symbol ?? '') : undefined;

/** Refuses prices whose worth in dollars cannot be known. A file that names no symbol holds gold. */
export function marketOf(file: PriceFile): Market {
  const refuse = (why: string) => new FieldFault(`${file.name} cannot be backtested: ${why}`, ['pyeCsv']);
  const outline = outlineOf(file);
  const named = symbolIn(file.name) ?? symbolInside(file);
  if (!named && outline && outline.cheapest < CHEAPEST_GOLD)
    throw refuse('these are no gold prices, and its name tells no other symbol, as EURUSD_M5.csv does.');
  const symbol = named ?? 'XAUUSD';
  const [, size] = LOTS.find(([kind]) => kind.test(symbol)) ?? [];
  const quote = KNOWN.exec(symbol)?.[2] ?? 'USD';
  if (!size || (quote !== 'USD' && !symbol.startsWith('USD')))
    throw refuse(`the Lab does not know what a lot of ${symbol} is worth in dollars.`);
  const { decimals } = unitClass(symbol);
  const point = pointOf(decimals[0]);
  // Packed files count their spreads in usual points.
  const quoted = 'text' in file && outline ? pointOf(quotedDigits(decimals, outline)) : point;
  const value = Number((size * point).toPrecision(6));
  return {
    symbol,
    point,
    ...(quoted !== point && { quoted_point: quoted }),
    [quote === 'USD' ? 'tick_value_per_lot' : 'tick_value_in_quote']: value,
  };
}

/** What the card says of the prices. `differs`: the file is not as its symbol usually is. */
export function marketNote(file: PriceFile): { text: string; differs: boolean } {
  try {
    const {
      symbol,
      point,
      quoted_point: quoted,
      tick_value_per_lot: dollars,
      tick_value_in_quote: others,
    } = marketOf(file);
    const amount = (value: number) => (others ? `${value} ${symbol.slice(3)}` : `$${value}`);
    const worth = isGold(symbol) ? '' : `; a lot of ${symbol} gains ${amount(dollars ?? others!)} by it`;
    const own = quoted ? ` This file’s broker counts in ${amount(quoted)}: its spreads are converted.` : '';
    return { text: `One point is ${amount(point)}${worth}.${own}`, differs: Boolean(quoted) };
  } catch (error) {
    return { text: messageOf(error), differs: true };
  }
}
