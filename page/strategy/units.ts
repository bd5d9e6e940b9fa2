/** The unit in which the forms' distances are meant; the generated EA sorts symbols by the same rules. */
interface UnitClass {
  unit: 'pips' | 'points';
  note: string;
  /** Their price distance. Missing where it follows from the symbol's digits. */
  size?: number;
}

export const CURRENCY = 'USD|EUR|GBP|JPY|CHF|AUD|NZD|CAD|SEK|NOK|DKK|SGD|HKD|MXN|ZAR|TRY|PLN|CZK|HUF|CNH|RUB|ILS|THB';
const PAIR: UnitClass = { unit: 'pips', note: '1 pip = 0.0001 (10 broker points on 5-digit feeds); JPY pairs 0.01.' };

const PAIR_NAME = new RegExp(`^(${CURRENCY})(${CURRENCY})`, 'i');
export const isPair = (symbol: string): boolean => PAIR_NAME.test(symbol);

/** The first rule that fits wins. */
const CLASSES: [RegExp, UnitClass][] = [
  [
    /XAU|XAG|GOLD|SILVER/,
    { unit: 'points', note: '1 point = $0.01 (broker-digit normalized) — e.g. 400 = a $4.00 move.', size: 0.01 },
  ],
  [/XRP/, { unit: 'points', note: '1 point = 0.0001 (XRP quotes to 4 decimals).', size: 0.0001 }],
  [/BTC|ETH|LTC|DOGE/, { unit: 'points', note: '1 point = 1.0 price unit.', size: 1 }],
  [PAIR_NAME, PAIR],
  [
    /US30|US500|US100|NAS|SPX|NDX|DJ|DAX|GER|UK100|FTSE|JP225|NIK/,
    { unit: 'points', note: '1 point = 1.0 index point.', size: 1 },
  ],
];

export function unitClass(symbol: string): UnitClass {
  const name = symbol.toUpperCase();
  return CLASSES.find(([rule]) => rule.test(name))?.[1] ?? PAIR;
}

/** The price distance of one unit, on a symbol whose prices have so many decimals. */
export function unitSize(symbol: string, digits: number): number {
  const pip = digits === 5 || digits === 3 ? digits - 1 : digits;
  return Math.max(unitClass(symbol).size ?? 10 ** -pip, 10 ** -digits);
}

export const capitalised = (unit: UnitClass['unit']) => (unit === 'pips' ? 'Pips' : 'Points');
