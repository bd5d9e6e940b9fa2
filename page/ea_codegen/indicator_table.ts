import { type IndicatorFlag, type IndicatorName, indicator } from '../strategy/indicators';

interface Row {
  name: IndicatorName;
  /** Opens the names of its handles and arrays: macd_h1_handle, macd_h1_main. */
  stem: string;
  /** In the message when a handle cannot be created. */
  label: string;
  /** Creates the handle; P stands for the period. MQL5 has no Donchian Channels and no Aroon. */
  handle?: string;
  /** A series array for each value, with the buffer that it copies; `null` is computed. */
  arrays: Record<string, number | null>;
}

const VALUE = { value: 0 } as const;

/** The built-in indicators as MQL5, in the order in which the source handles them. */
const ROWS: readonly Row[] = [
  {
    name: 'MACD',
    stem: 'macd',
    label: 'MACD',
    handle: 'iMACD(TradeSymbol, P, MACD_Fast, MACD_Slow, MACD_Signal, PRICE_CLOSE)',
    arrays: { main: 0, signal: 1, hist: null },
  },
  {
    name: 'Stochastic',
    stem: 'stoch',
    label: 'Stoch',
    handle: 'iStochastic(TradeSymbol, P, Stoch_K, Stoch_D, Stoch_Slowing, MODE_SMA, STO_LOWHIGH)',
    arrays: { k: 0, d: 1 },
  },
  {
    name: 'RSI',
    stem: 'rsi',
    label: 'RSI',
    handle: 'iRSI(TradeSymbol, P, RSI_Period, PRICE_CLOSE)',
    arrays: VALUE,
  },
  {
    name: 'Bollinger',
    stem: 'bb',
    label: 'BB',
    handle: 'iBands(TradeSymbol, P, BB_Period, 0, BB_Deviation, PRICE_CLOSE)',
    arrays: { upper: 1, middle: 0, lower: 2 },
  },
  {
    name: 'ADX',
    stem: 'adx',
    label: 'ADX',
    handle: 'iADX(TradeSymbol, P, ADX_Period)',
    arrays: { main: 0, plus: 1, minus: 2 },
  },
  {
    name: 'SMA',
    stem: 'sma',
    label: 'SMA',
    handle: 'iMA(TradeSymbol, P, SMA_Period, SMA_Shift, MODE_SMA, SMA_Price)',
    arrays: VALUE,
  },
  {
    name: 'EMA',
    stem: 'ema',
    label: 'EMA',
    handle: 'iMA(TradeSymbol, P, EMA_Period, EMA_Shift, MODE_EMA, EMA_Price)',
    arrays: VALUE,
  },
  {
    name: 'WMA',
    stem: 'wma',
    label: 'WMA',
    handle: 'iMA(TradeSymbol, P, WMA_Period, 0, MODE_LWMA, WMA_Price)',
    arrays: VALUE,
  },
  {
    name: 'DEMA',
    stem: 'dema',
    label: 'DEMA',
    handle: 'iDEMA(TradeSymbol, P, DEMA_Period, 0, DEMA_Price)',
    arrays: VALUE,
  },
  {
    name: 'TEMA',
    stem: 'tema',
    label: 'TEMA',
    handle: 'iTEMA(TradeSymbol, P, TEMA_Period, 0, TEMA_Price)',
    arrays: VALUE,
  },
  {
    name: 'KAMA',
    stem: 'kama',
    label: 'KAMA',
    handle: 'iAMA(TradeSymbol, P, KAMA_Period, KAMA_FastPeriod, KAMA_SlowPeriod, 0, PRICE_CLOSE)',
    arrays: VALUE,
  },
  {
    name: 'Ichimoku',
    stem: 'ichi',
    label: 'Ichimoku',
    handle: 'iIchimoku(TradeSymbol, P, Ich_Tenkan, Ich_Kijun, Ich_Senkou)',
    arrays: { tenkan: 0, kijun: 1, spanA: 2, spanB: 3, chikou: 4 },
  },
  {
    name: 'ParabolicSAR',
    stem: 'sar',
    label: 'SAR',
    handle: 'iSAR(TradeSymbol, P, SAR_Step, SAR_Max)',
    arrays: VALUE,
  },
  {
    name: 'Alligator',
    stem: 'alli',
    label: 'Alligator',
    handle:
      'iAlligator(TradeSymbol, P, Alligator_JawPeriod, Alligator_JawShift, Alligator_TeethPeriod, Alligator_TeethShift, Alligator_LipsPeriod, Alligator_LipsShift, MODE_SMMA, PRICE_MEDIAN)',
    arrays: { jaw: 0, teeth: 1, lips: 2 },
  },
  {
    name: 'Envelopes',
    stem: 'env',
    label: 'Envelopes',
    handle: 'iEnvelopes(TradeSymbol, P, Env_Period, 0, Env_Method, PRICE_CLOSE, Env_Deviation)',
    arrays: { upper: 0, lower: 1 },
  },
  {
    name: 'Donchian',
    stem: 'don',
    label: 'Donchian Channels',
    arrays: { upper: null, lower: null, middle: null },
  },
  {
    name: 'CCI',
    stem: 'cci',
    label: 'CCI',
    handle: 'iCCI(TradeSymbol, P, CCI_Period, PRICE_TYPICAL)',
    arrays: VALUE,
  },
  {
    name: 'WilliamsR',
    stem: 'wpr',
    label: 'WPR',
    handle: 'iWPR(TradeSymbol, P, WPR_Period)',
    arrays: VALUE,
  },
  {
    name: 'AwesomeOsc',
    stem: 'ao',
    label: 'AO',
    handle: 'iAO(TradeSymbol, P)',
    arrays: VALUE,
  },
  {
    name: 'Momentum',
    stem: 'mom',
    label: 'Momentum',
    handle: 'iMomentum(TradeSymbol, P, Mom_Period, PRICE_CLOSE)',
    arrays: VALUE,
  },
  { name: 'Aroon', stem: 'aroon', label: 'Aroon', arrays: { up: null, down: null } },
  {
    name: 'RVI',
    stem: 'rvi',
    label: 'RVI',
    handle: 'iRVI(TradeSymbol, P, RVI_Period)',
    arrays: { value: 0, signal: 1 },
  },
  {
    name: 'DeMarker',
    stem: 'dem',
    label: 'DeMarker',
    handle: 'iDeMarker(TradeSymbol, P, DeM_Period)',
    arrays: VALUE,
  },
  {
    name: 'ATR',
    stem: 'atr',
    label: 'ATR',
    handle: 'iATR(TradeSymbol, P, ATR_Period)',
    arrays: VALUE,
  },
  {
    name: 'OBV',
    stem: 'obv',
    label: 'OBV',
    handle: 'iOBV(TradeSymbol, P, VOLUME_TICK)',
    arrays: VALUE,
  },
];

export const INDICATORS: readonly (Row & { flag: IndicatorFlag })[] = ROWS.map((row) => ({
  ...row,
  flag: indicator(row.name)!.flag,
}));
