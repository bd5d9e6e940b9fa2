import type { IndicatorName } from '../custom_build/indicators';

/** The built-in indicators, in the order in which the source handles them, with the stem of their series. */
export const INDICATOR_NAMES = [
  { name: 'MACD', flag: 'useMACD', stem: 'macd' },
  { name: 'Stochastic', flag: 'useStoch', stem: 'stoch' },
  { name: 'RSI', flag: 'useRSI', stem: 'rsi' },
  { name: 'Bollinger', flag: 'useBB', stem: 'bb' },
  { name: 'ADX', flag: 'useADX', stem: 'adx' },
  { name: 'SMA', flag: 'useSMA', stem: 'sma' },
  { name: 'EMA', flag: 'useEMA', stem: 'ema' },
  { name: 'WMA', flag: 'useWMA', stem: 'wma' },
  { name: 'DEMA', flag: 'useDEMA', stem: 'dema' },
  { name: 'TEMA', flag: 'useTEMA', stem: 'tema' },
  { name: 'KAMA', flag: 'useKAMA', stem: 'kama' },
  { name: 'Ichimoku', flag: 'useIchimoku', stem: 'ichi' },
  { name: 'ParabolicSAR', flag: 'useParabolicSAR', stem: 'sar' },
  { name: 'Alligator', flag: 'useAlligator', stem: 'alli' },
  { name: 'Envelopes', flag: 'useEnvelopes', stem: 'env' },
  { name: 'Donchian', flag: 'useDonchian', stem: 'don' },
  { name: 'CCI', flag: 'useCCI', stem: 'cci' },
  { name: 'WilliamsR', flag: 'useWilliamsR', stem: 'wpr' },
  { name: 'AwesomeOsc', flag: 'useAwesomeOsc', stem: 'ao' },
  { name: 'Momentum', flag: 'useMomentum', stem: 'mom' },
  { name: 'Aroon', flag: 'useAroon', stem: 'aroon' },
  { name: 'RVI', flag: 'useRVI', stem: 'rvi' },
  { name: 'DeMarker', flag: 'useDeMarker', stem: 'dem' },
  { name: 'ATR', flag: 'useATR', stem: 'atr' },
  { name: 'OBV', flag: 'useOBV', stem: 'obv' },
] as const satisfies readonly { name: IndicatorName; flag: string; stem: string }[];

export type IndicatorFlag = (typeof INDICATOR_NAMES)[number]['flag'];
