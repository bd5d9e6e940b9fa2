/** Symbols of every kind, with what one unit of a distance in the forms is worth. */
export const SYMBOLS: { symbol: string; digits: number; size: number; unit: 'pips' | 'points'; note: string }[] = [
  { symbol: 'XAUUSD', digits: 2, size: 0.01, unit: 'points', note: '$0.01' },
  { symbol: 'GOLD.m', digits: 3, size: 0.01, unit: 'points', note: '$0.01' },
  { symbol: 'EURUSD.m', digits: 5, size: 0.0001, unit: 'pips', note: 'pip' },
  { symbol: 'GBPCHF', digits: 4, size: 0.0001, unit: 'pips', note: 'pip' },
  { symbol: 'usdjpy', digits: 3, size: 0.01, unit: 'pips', note: 'JPY' },
  { symbol: 'XRPBTC', digits: 5, size: 0.0001, unit: 'points', note: 'XRP' },
  { symbol: 'BTCUSD', digits: 2, size: 1, unit: 'points', note: '1.0 price unit' },
  { symbol: 'GER40', digits: 1, size: 1, unit: 'points', note: 'index' },
  { symbol: 'NAS100', digits: 2, size: 1, unit: 'points', note: 'index' },
  { symbol: 'ABC', digits: 3, size: 0.01, unit: 'pips', note: 'pip' },
];
