import type { SingleControl } from './controls';

interface Row {
  /** As condition rows name it. */
  value: string;
  /** On the Indicators page. */
  name: string;
  /** Among the choices of a condition row, when it differs from `value`. */
  caption?: string;
  switchId: `sw-ind-${string}`;
  /** What a condition row can compare, its default first. */
  components: readonly string[];
  params?: readonly SingleControl[];
  /** Its name in the strategy's record, when that differs from the tick's id. */
  flag?: string;
  /** Its key in the configuration file, when that differs from the flag. */
  fileKey?: string;
  /** Switched on at the start. */
  on?: true;
}

const VALUE = ['Value'] as const;

/** The built-in indicators, in the order of the configuration file and of the choices of a condition row. */
const ROWS = [
  {
    value: 'MACD',
    name: 'MACD',
    switchId: 'sw-ind-macd',
    components: ['Histogram', 'Main', 'Signal'],
    params: ['macdFast', 'macdSlow', 'macdSignal', 'macdTimeframe'],
    on: true,
  },
  {
    value: 'Stochastic',
    name: 'Stochastic',
    switchId: 'sw-ind-stoch',
    components: ['%K', '%D'],
    params: ['stochK', 'stochD', 'stochSlowing', 'stochOverbought', 'stochOversold', 'stochTimeframe'],
    flag: 'useStoch',
    on: true,
  },
  {
    value: 'RSI',
    name: 'RSI',
    switchId: 'sw-ind-rsi',
    components: VALUE,
    params: ['rsiPeriod', 'rsiOverbought', 'rsiOversold', 'rsiTimeframe'],
  },
  {
    value: 'Bollinger',
    name: 'Bollinger Bands',
    caption: 'Bollinger Bands',
    switchId: 'sw-ind-bb',
    components: ['Upper', 'Middle', 'Lower'],
    params: ['bbPeriod', 'bbDeviation', 'bbTimeframe'],
    flag: 'useBB',
  },
  {
    value: 'ADX',
    name: 'ADX',
    switchId: 'sw-ind-adx',
    components: ['ADX', '+DI', '-DI'],
    params: ['adxPeriod', 'adxMinLevel', 'adxTimeframe'],
    on: true,
  },
  {
    value: 'SMA',
    name: 'Simple MA (SMA)',
    switchId: 'sw-ind-sma',
    components: VALUE,
    params: ['smaPeriod', 'smaPrice'],
  },
  {
    value: 'EMA',
    name: 'Exponential MA (EMA)',
    switchId: 'sw-ind-ema',
    components: VALUE,
    params: ['emaPeriod', 'emaPrice'],
  },
  {
    value: 'WMA',
    name: 'Weighted MA (WMA)',
    switchId: 'sw-ind-wma',
    components: VALUE,
    params: ['wmaPeriod', 'wmaPrice'],
  },
  {
    value: 'DEMA',
    name: 'Double EMA (DEMA)',
    switchId: 'sw-ind-dema',
    components: VALUE,
    params: ['demaPeriod', 'demaPrice'],
  },
  {
    value: 'TEMA',
    name: 'Triple EMA (TEMA)',
    switchId: 'sw-ind-tema',
    components: VALUE,
    params: ['temaPeriod', 'temaPrice'],
  },
  {
    value: 'KAMA',
    name: 'Kaufman Adaptive (KAMA)',
    switchId: 'sw-ind-kama',
    components: VALUE,
    params: ['kamaPeriod', 'kamaFastPeriod', 'kamaSlowPeriod'],
  },
  {
    value: 'Ichimoku',
    name: 'Ichimoku Cloud',
    caption: 'Ichimoku Cloud',
    switchId: 'sw-ind-ichimoku',
    components: ['Tenkan', 'Kijun', 'SpanA', 'SpanB', 'Chikou'],
    params: ['ichimokuTenkan', 'ichimokuKijun', 'ichimokuSenkou'],
  },
  {
    value: 'ParabolicSAR',
    name: 'Parabolic SAR',
    caption: 'Parabolic SAR',
    switchId: 'sw-ind-sar',
    components: VALUE,
    params: ['sarStep', 'sarMax'],
    fileKey: 'useSAR',
  },
  {
    value: 'Alligator',
    name: 'Alligator',
    switchId: 'sw-ind-alligator',
    components: ['Jaw', 'Teeth', 'Lips'],
    params: [
      'alligatorJawPeriod',
      'alligatorJawShift',
      'alligatorTeethPeriod',
      'alligatorTeethShift',
      'alligatorLipsPeriod',
      'alligatorLipsShift',
    ],
  },
  {
    value: 'Envelopes',
    name: 'Envelopes',
    switchId: 'sw-ind-env',
    components: ['Upper', 'Lower'],
    params: ['envelopesPeriod', 'envelopesDeviation', 'envelopesMethod'],
  },
  {
    value: 'Donchian',
    name: 'Donchian Channels',
    caption: 'Donchian Channels',
    switchId: 'sw-ind-donch',
    components: ['Upper', 'Lower', 'Middle'],
    params: ['donchianPeriod'],
  },
  { value: 'CCI', name: 'CCI', switchId: 'sw-ind-cci', components: VALUE, params: ['cciPeriod'] },
  {
    value: 'WilliamsR',
    name: 'Williams %R',
    caption: 'Williams %R',
    switchId: 'sw-ind-wr',
    components: VALUE,
    params: ['williamsRPeriod'],
  },
  {
    value: 'AwesomeOsc',
    name: 'Awesome Oscillator',
    caption: 'Awesome Osc.',
    switchId: 'sw-ind-ao',
    components: VALUE,
  },
  { value: 'Momentum', name: 'Momentum', switchId: 'sw-ind-mom', components: VALUE, params: ['momentumPeriod'] },
  { value: 'Aroon', name: 'Aroon', switchId: 'sw-ind-aroon', components: ['Up', 'Down'], params: ['aroonPeriod'] },
  { value: 'RVI', name: 'RVI', switchId: 'sw-ind-rvi', components: ['Value', 'Signal'], params: ['rviPeriod'] },
  { value: 'DeMarker', name: 'DeMarker', switchId: 'sw-ind-demarker', components: VALUE, params: ['deMarkerPeriod'] },
  { value: 'ATR', name: 'ATR', switchId: 'sw-ind-atr', components: VALUE, params: ['atrPeriod'] },
  { value: 'OBV', name: 'On-Balance Volume', switchId: 'sw-ind-obv', components: VALUE },
] as const satisfies readonly Row[];

export type IndicatorName = (typeof ROWS)[number]['value'];
export type IndicatorTick = `use${IndicatorName}`;
export type IndicatorFlag =
  Exclude<IndicatorTick, 'useStochastic' | 'useBollinger'> | Extract<(typeof ROWS)[number], { flag: string }>['flag'];

/** MACD gives macdSettings, ParabolicSAR parabolicSARSettings. */
const panelOf = (value: string) =>
  `${value === value.toUpperCase() ? value.toLowerCase() : value[0]!.toLowerCase() + value.slice(1)}Settings`;

export const INDICATORS = ROWS.map((row: Row) => ({
  ...row,
  value: row.value as IndicatorName,
  caption: row.caption ?? row.value,
  params: row.params ?? [],
  on: row.on ?? false,
  /** The hidden box that holds the setting; the switch only shows it. */
  tick: `use${row.value}` as IndicatorTick,
  flag: (row.flag ?? `use${row.value}`) as IndicatorFlag,
  /** The block with its parameters, shown while the tick is on. */
  panel: panelOf(row.value),
  fileKey: row.fileKey ?? row.flag ?? `use${row.value}`,
}));

export type Indicator = (typeof INDICATORS)[number];

export const indicator = (value: string): Indicator | undefined => INDICATORS.find((row) => row.value === value);
