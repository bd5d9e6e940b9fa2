/** What a custom indicator slot asks for. Only the first one also asks for input parameters and a second buffer. */
import type { Option } from '../base/components';
import { countBox, numberBox, select, textBox, tickBox } from './control_kinds';
import type { Side } from './sides';

/** The numbers of the slots, as in the id `ci-0-name`; the page counts from 1. */
export const SLOTS = [0, 1, 2] as const;
export type Slot = (typeof SLOTS)[number];

/** Each condition with its opposite. */
const PAIRS = {
  level: [
    ['above_level', 'Buffer[0] > Level'],
    ['below_level', 'Buffer[0] < Level'],
  ],
  zero: [
    ['above_zero', 'Buffer[0] > 0'],
    ['below_zero', 'Buffer[0] < 0'],
  ],
  crossLevel: [
    ['cross_above_level', 'Buffer[0] crosses above Level'],
    ['cross_below_level', 'Buffer[0] crosses below Level'],
  ],
  crossZero: [
    ['cross_above_zero', 'Buffer[0] crosses above 0'],
    ['cross_below_zero', 'Buffer[0] crosses below 0'],
  ],
  buffer: [
    ['buf_above_buf', 'Buffer[0] > Buffer[1]'],
    ['buf_below_buf', 'Buffer[0] < Buffer[1]'],
  ],
  crossBuffer: [
    ['buf_cross_above_buf', 'Buffer[0] crosses above Buffer[1]'],
    ['buf_cross_below_buf', 'Buffer[0] crosses below Buffer[1]'],
  ],
  slope: [
    ['rising', 'Buffer[0] rising (cur > prev)'],
    ['falling', 'Buffer[0] falling (cur < prev)'],
  ],
} as const;
type Pair = keyof typeof PAIRS;

/** What the slots differ in. Without `conditions` a slot offers every one, those of BUY for SELL too. */
const KINDS: readonly { timeframes: readonly string[]; example: string; conditions?: readonly Pair[] }[] = [
  { timeframes: ['M5', 'M15', 'M30', 'H1', 'H4', 'D1'], example: 'e.g. MyCustomRSI (no path, no .ex5)' },
  {
    timeframes: ['M5', 'M15', 'H1', 'H4', 'D1'],
    example: 'e.g. MyVolumeFilter',
    conditions: ['zero', 'level', 'crossZero', 'crossLevel', 'slope'],
  },
  {
    timeframes: ['H1', 'H4', 'D1'],
    example: 'e.g. MyTrendFilter',
    conditions: ['zero', 'level', 'crossZero', 'slope'],
  },
];

export const usesLevel = (condition: string): boolean => condition.endsWith('_level');

function conditionChoices(
  offered: readonly Pair[] | undefined,
  side: Side,
): readonly (readonly [kind: string, words: string])[] {
  const [own, opposite] = side === 'buy' ? [0, 1] : [1, 0];
  const none = ['none', `Not used for ${side.toUpperCase()}`] as const;
  if (!offered) return [...Object.values(PAIRS).flatMap((pair) => [pair[own]!, pair[opposite]!]), none];
  return [
    ...offered.map((name) => PAIRS[name][own]!).map(([kind, words]) => [kind, words.replace(/ \(cur.*/, '')] as const),
    none,
  ];
}

const buffer = (label: string, value: number) => countBox(label, value, { min: 0, max: 31 });

/** The controls of a slot; their ids begin with "ci-", the slot's number from 0 and "-". */
export function slotFields(slot: Slot) {
  const { timeframes, example, conditions } = KINDS[slot]!;
  const [buys, sells] = [conditionChoices(conditions, 'buy'), conditionChoices(conditions, 'sell')];
  const full = slot === 0;
  const [entry, level] = full ? [' Entry Signal', ' Level Value'] : [' Signal', ' Level'];
  return {
    enabled: tickBox('Enable', false),
    name: textBox('Indicator File Name', '', { placeholder: example }),
    tf: select('Timeframe', 'PERIOD_H1', [
      ['PERIOD_CURRENT', 'Current Chart'],
      ...timeframes.map((timeframe) => [`PERIOD_${timeframe}`, timeframe] as const),
    ]),
    'buf-idx': buffer('Signal Buffer Index', 0),
    shift: countBox(full ? 'Previous Bar Shift' : 'Bar Shift', 0, { min: 0, max: 5 }),
    'total-bufs': countBox(full ? 'Total Buffers in Indicator' : 'Total Buffers', 1, { min: 1, max: 32 }),
    'buy-cond': select(`BUY${entry}`, buys[0]![0], buys),
    'buy-level': numberBox(`BUY${level}`, 0),
    'sell-cond': select(`SELL${entry}`, sells[0]![0], sells),
    'sell-level': numberBox(`SELL${level}`, 0),
    'buf2-idx': buffer('Second Buffer Index (for cross conditions)', 1),
    role: select(full ? 'Signal Role' : 'Role', 'entry_and_exit', [
      ['entry_and_exit', 'Entry AND Exit'],
      ['entry_only', 'Entry Only'],
      ['exit_only', 'Exit Only'],
      ['filter_only', full ? 'Filter Only (additional confirmation)' : 'Filter Only'],
    ]),
    label: textBox(full ? 'Indicator Display Name (for inputs)' : 'Display Name', '', {
      placeholder: full ? 'e.g. My Custom RSI' : `Custom Indicator ${slot + 1}`,
    }),
  };
}
export type SlotField = keyof ReturnType<typeof slotFields>;

/** What an input of an indicator can be. */
export const PARAMETER_TYPES: readonly Option[] = [
  'int',
  'double',
  'bool',
  'string',
  ['ENUM_APPLIED_PRICE', 'Applied Price'],
];
