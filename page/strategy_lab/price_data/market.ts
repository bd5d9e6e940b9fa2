/** What the prices of a file are prices of, and what they are worth: the engine reckons by it. */
import { CURRENCY } from '../../../bridge/currencies';
import { FieldFault, messageOf } from '../fault';
import { readPackedHeader } from './packed_header';
import { samplePrices } from './text_bars';
import type { PriceFile } from './types';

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
  /** The smallest step of the price. */
  point: number;
  /** What one lot gains by a point, in dollars. */
  tick_value_per_lot?: number;
  /** The same in the second currency of a pair that begins with the dollar: its price changes it into dollars. */
  tick_value_in_quote?: number;
}

const decimals = (prices: readonly string[]): number =>
  prices.reduce((most, price) => Math.max(most, price.trim().split('.')[1]?.length ?? 0), 0);

/** In dollars. Cheaper prices in a file that names no symbol are another one's. */
const CHEAPEST_GOLD = 200;

/** Refuses prices whose worth in dollars cannot be known. A file that names no symbol holds gold. */
export function marketOf(file: PriceFile): Market {
  const refuse = (why: string) => new FieldFault(`${file.name} cannot be backtested: ${why}`, ['pyeCsv']);
  const prices = 'text' in file ? samplePrices(file.text) : [];
  const named = symbolIn(file.name);
  if (!named && prices.some((price) => Number(price) < CHEAPEST_GOLD))
    throw refuse('these are no gold prices, and its name tells no other symbol, as EURUSD_M5.csv does.');
  const symbol = named ?? 'XAUUSD';
  const [, size] = LOTS.find(([kind]) => kind.test(symbol)) ?? [];
  const quote = KNOWN.exec(symbol)?.[2] ?? 'USD';
  if (!size || (quote !== 'USD' && !symbol.startsWith('USD')))
    throw refuse(`the Lab does not know what a lot of ${symbol} is worth in dollars.`);
  // Packed gold can have more digits than the points in which its spreads are counted.
  const scale = 'bytes' in file && !isGold(symbol) ? readPackedHeader(file.bytes)?.priceScale : 0;
  const digits = scale ? Math.log10(scale) : Math.max(decimals(prices), isGold(symbol) ? 2 : 0);
  const point = Number(`1e-${Math.round(digits)}`);
  const value = Number((size * point).toPrecision(6));
  return { symbol, point, [quote === 'USD' ? 'tick_value_per_lot' : 'tick_value_in_quote']: value };
}

/** What the card says of prices that are not the usual gold. */
export function marketText(file: PriceFile): string {
  try {
    const { symbol, point, tick_value_per_lot: dollars, tick_value_in_quote: others } = marketOf(file);
    if (isGold(symbol) && point === 0.01) return '';
    const worth = others ? `${others} ${symbol.slice(3)}` : `$${dollars}`;
    return `One point of ${symbol} is ${point}; a lot gains ${worth} by it.`;
  } catch (error) {
    return messageOf(error);
  }
}
