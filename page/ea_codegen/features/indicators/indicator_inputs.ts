import type { IndicatorName } from '../../../strategy/indicators';
import { input, lines } from '../../mql';
import type { GenerationParameters } from '../../parameters';

type Parameters = GenerationParameters['indParams'];

/** The terminal shows the caption alone, so each names its indicator. */
type Setting = (indicator: string) => string;
const setting =
  (type: string, name: string, value: string | number, caption: string): Setting =>
  (indicator) =>
    input(type, name, value, `${indicator}: ${caption}`);

/** A typed 0 is no period: it counts as the usual one. */
const int = (name: string, value: number, usual: number, caption: string) =>
  setting('int', name, value || usual, caption);
const double = (name: string, value: number, usual: number, caption: string) =>
  setting('double', name, value || usual, caption);
const price = (name: string, value: string) => setting('ENUM_APPLIED_PRICE', name, value, 'applied price');
const settings = (indicator: string, ...inputs: Setting[]) =>
  lines(`//--- ${indicator} Settings`, ...inputs.map((write) => write(indicator)));

const PERIOD = 'period in bars';

/** The settings that the trader can change in the terminal; their defaults are those of the form. */
export const INDICATOR_INPUTS: Record<IndicatorName, (form: Parameters) => string> = {
  MACD: ({ macd }) =>
    settings(
      'MACD',
      int('MACD_Fast', macd.fast, 12, 'fast EMA in bars'),
      int('MACD_Slow', macd.slow, 26, 'slow EMA in bars'),
      int('MACD_Signal', macd.signal, 9, 'signal line in bars'),
    ),
  Stochastic: ({ stoch }) =>
    settings(
      'Stochastic',
      int('Stoch_K', stoch.k, 14, '%K in bars'),
      int('Stoch_D', stoch.d, 3, '%D in bars'),
      int('Stoch_Slowing', stoch.slowing, 3, 'slowing in bars'),
    ),
  RSI: ({ rsi }) => settings('RSI', int('RSI_Period', rsi.period, 14, PERIOD)),
  Bollinger: ({ bb }) =>
    settings(
      'Bollinger Bands',
      int('BB_Period', bb.period, 20, PERIOD),
      double('BB_Deviation', bb.deviation, 2, 'width in standard deviations'),
    ),
  ADX: ({ adx }) => settings('ADX', int('ADX_Period', adx.period, 14, PERIOD)),
  SMA: ({ sma }) =>
    settings(
      'SMA',
      int('SMA_Period', sma.period, 20, PERIOD),
      int('SMA_Shift', sma.shift, 0, 'shift in bars'),
      price('SMA_Price', sma.price),
    ),
  EMA: ({ ema }) =>
    settings(
      'EMA',
      int('EMA_Period', ema.period, 20, PERIOD),
      int('EMA_Shift', ema.shift, 0, 'shift in bars'),
      price('EMA_Price', ema.price),
    ),
  WMA: ({ wma }) => settings('WMA', int('WMA_Period', wma.period, 20, PERIOD), price('WMA_Price', wma.price)),
  DEMA: ({ dema }) => settings('DEMA', int('DEMA_Period', dema.period, 20, PERIOD), price('DEMA_Price', dema.price)),
  TEMA: ({ tema }) => settings('TEMA', int('TEMA_Period', tema.period, 20, PERIOD), price('TEMA_Price', tema.price)),
  KAMA: ({ kama }) =>
    settings(
      'KAMA',
      int('KAMA_Period', kama.period, 10, PERIOD),
      int('KAMA_FastPeriod', kama.fastPeriod, 2, 'fastest EMA in bars'),
      int('KAMA_SlowPeriod', kama.slowPeriod, 30, 'slowest EMA in bars'),
    ),
  Ichimoku: ({ ichimoku }) =>
    settings(
      'Ichimoku',
      int('Ich_Tenkan', ichimoku.tenkan, 9, 'Tenkan-sen in bars'),
      int('Ich_Kijun', ichimoku.kijun, 26, 'Kijun-sen in bars'),
      int('Ich_Senkou', ichimoku.senkou, 52, 'Senkou Span B in bars'),
    ),
  ParabolicSAR: ({ sar }) =>
    settings(
      'Parabolic SAR',
      double('SAR_Step', sar.step, 0.02, 'step of the acceleration'),
      double('SAR_Max', sar.max, 0.2, 'highest acceleration'),
    ),
  Alligator: ({ alligator }) =>
    settings(
      'Alligator',
      int('Alligator_JawPeriod', alligator.jawPeriod, 13, 'jaw in bars'),
      int('Alligator_JawShift', alligator.jawShift, 8, 'shift of the jaw in bars'),
      int('Alligator_TeethPeriod', alligator.teethPeriod, 8, 'teeth in bars'),
      int('Alligator_TeethShift', alligator.teethShift, 5, 'shift of the teeth in bars'),
      int('Alligator_LipsPeriod', alligator.lipsPeriod, 5, 'lips in bars'),
      int('Alligator_LipsShift', alligator.lipsShift, 3, 'shift of the lips in bars'),
    ),
  Envelopes: ({ envelopes }) =>
    settings(
      'Envelopes',
      int('Env_Period', envelopes.period, 20, PERIOD),
      double('Env_Deviation', envelopes.deviation, 0.1, 'distance from the average in percent'),
      setting('ENUM_MA_METHOD', 'Env_Method', envelopes.method, 'kind of average'),
    ),
  Donchian: ({ donchian }) => settings('Donchian', int('Donchian_Period', donchian.period, 20, PERIOD)),
  CCI: ({ cci }) => settings('CCI', int('CCI_Period', cci.period, 14, PERIOD)),
  WilliamsR: ({ williamsr }) => settings('Williams %R', int('WPR_Period', williamsr.period, 14, PERIOD)),
  AwesomeOsc: () => '//--- Awesome Oscillator — no parameters',
  Momentum: ({ momentum }) => settings('Momentum', int('Mom_Period', momentum.period, 14, PERIOD)),
  Aroon: ({ aroon }) => settings('Aroon', int('Aroon_Period', aroon.period, 14, PERIOD)),
  RVI: ({ rvi }) => settings('RVI', int('RVI_Period', rvi.period, 10, PERIOD)),
  DeMarker: ({ demarker }) => settings('DeMarker', int('DeM_Period', demarker.period, 14, PERIOD)),
  ATR: ({ atr }) => settings('ATR', int('ATR_Period', atr.period, 14, PERIOD)),
  OBV: () => '//--- OBV — no parameters',
};
