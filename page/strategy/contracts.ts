/** What lots of a symbol are worth, as far as its name tells and brokers agree. */

interface Contract {
  /** A lot holds so many of them: "oz", "EUR". */
  size: number;
  of: string;
  /** What a lot gains or loses with one unit of distance, and in which currency. */
  unitWorth: number;
  currency: string;
  /** What a usual spread comes to, in units of distance. */
  spread: number;
}

/** Their pairs have the same decimals with every broker, up to one that makes no difference to a pip. */
const MAJORS = 'USD|EUR|GBP|CHF|AUD|NZD|CAD';
const PAIR = new RegExp(`^(${MAJORS}|JPY)(${MAJORS}|JPY)`);
export const isMajorPair = (symbol: string): boolean => PAIR.test(symbol.toUpperCase());

/** EURUSDc, EURUSDmicro: a cent or micro account's lots hold less, by how much each broker decides. */
const SMALL_LOTS = /^(GOLD|[A-Z]{6})[^A-Z]*(C|CENT|NANO|MICRO|MINI|M#)(?![A-Z])/;

/** Silver, indices and coins have other contracts with each broker. */
export function contractOf(symbol: string): Contract | undefined {
  const name = symbol.toUpperCase();
  if (SMALL_LOTS.test(name)) return undefined;
  if (/^(XAUUSD|GOLD(?![A-Z]))/.test(name)) return { size: 100, of: 'oz', unitWorth: 1, currency: 'USD', spread: 25 };
  const [, base, currency] = PAIR.exec(name) ?? [];
  if (!base || !currency) return undefined;
  return { size: 100_000, of: base, unitWorth: currency === 'JPY' ? 1000 : 10, currency, spread: 1 };
}
