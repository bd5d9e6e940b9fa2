/** What the simulator can try out, one toggle a row. */
import type { Toggles } from './types';

export type ToggleKey = keyof Toggles;

/** A field of a toggle. Its control has the id "sim-val-" and `id`. The bounds only guide the spinner. */
export interface ToggleField {
  id: string;
  label: string;
  value: string;
  min?: string;
  max?: string;
  step?: string;
  hint?: string;
  /** Stands behind the field. */
  unit?: string;
}

export interface ToggleRow {
  key: ToggleKey;
  title: string;
  /** How sure its result is, or how much it usually changes. */
  badge: string;
  label: string;
  about: string;
  /** Missing where the row has controls of its own. */
  fields?: readonly ToggleField[];
  /** The shares of a gain that the realistic and the conservative view leave out, and why. */
  haircut: readonly [realistic: number, conservative: number];
  reason: string;
  /** The toggle's result also depends on what prices would have done. */
  isEstimated?: true;
}

const number = (id: string, label: string, value: string, min: string, step: string, max?: string): ToggleField => ({
  id,
  label,
  value,
  min,
  step,
  max,
});

/** Toggles that need only the trades as they were: they leave out trades or scale their results. */
export const AS_TRADED: readonly ToggleRow[] = [
  {
    key: 'hours',
    title: 'Hour Blocks',
    badge: 'HIGH IMPACT',
    label: 'Block losing hours',
    about: 'Leave out the trades opened in these hours',
    fields: [{ id: 'hours', label: 'Block hours:', value: '', hint: 'e.g. 0,1,2,22,23' }],
    haircut: [0.5, 0.7],
    reason: 'Hour profitability rotates month-to-month — blocking past losers ≠ blocking future losers',
  },
  {
    key: 'dow',
    title: 'Day of Week Filter',
    badge: 'HIGH IMPACT',
    label: 'Block losing days',
    about: 'Leave out the trades opened on these weekdays',
    haircut: [0.45, 0.65],
    reason: 'Day-of-week patterns shift seasonally',
  },
  {
    key: 'lot',
    title: 'Lot Size Adjustment',
    badge: 'FIXED LOT ONLY',
    label: 'Adjust lot size multiplier',
    about:
      'Scales every trade by a multiplier. Exact for an EA that trades a fixed lot; an EA that sizes from the balance compounds, so its result would differ.',
    fields: [{ ...number('lot', 'Multiplier:', '0.7', '0.1', '0.05', '5'), hint: 'e.g. 0.5 = halve lots' }],
    haircut: [0, 0],
    reason: 'Linear scaling — exact only for an EA that trades a fixed lot',
  },
  {
    key: 'daily',
    title: 'Max Daily Loss Limit',
    badge: 'HIGH IMPACT',
    label: 'Stop trading after daily loss limit hit',
    about: "Leaves out the rest of the day's trades once the day's loss reaches this amount",
    fields: [number('daily', 'Max daily loss ($):', '500', '50', '50')],
    haircut: [0.15, 0.25],
    reason: 'Chronological filter — near-exact but day boundaries may shift',
  },
  {
    key: 'consec',
    title: 'Consecutive Loss Pause',
    badge: 'MEDIUM',
    label: 'Pause after N consecutive losses',
    about: 'Skips the next N trades after a losing streak',
    fields: [
      number('consec', 'Max losses:', '3', '1', '1', '10'),
      { ...number('skip', 'Skip next:', '3', '1', '1', '20'), unit: 'trades' },
    ],
    haircut: [0.15, 0.25],
    reason: 'Sequence-dependent — near-exact',
  },
];

export const ESTIMATED: readonly ToggleRow[] = [
  {
    key: 'hold',
    title: 'Short Trades (holding time)',
    badge: 'CANNOT BE APPLIED',
    label: 'Leave out short trades',
    about:
      'Shows what the trades held less than this made. No rule can apply it: how long a trade lasts is known only after it closes.',
    fields: [number('hold', 'Held less than (min):', '30', '1', '5', '300')],
    haircut: [1, 1],
    reason: 'No rule can leave out trades by how long they lasted, so none of this gain can be kept',
    isEstimated: true,
  },
  {
    key: 'tp',
    title: 'Take Profit Adjustment',
    badge: 'ESTIMATED',
    label: 'Change Take Profit (pips)',
    about:
      'Winning trades that ran further than the new target are cut back to it. Assumes price reached the target before any stop.',
    fields: [number('tp', 'New TP (pips):', '200', '10', '10')],
    haircut: [0.55, 0.7],
    reason: 'Intra-bar price path unknown — trade may not have reached the new TP level',
    isEstimated: true,
  },
  {
    key: 'sl',
    title: 'Stop Loss Adjustment',
    badge: 'ESTIMATED',
    label: 'Change Stop Loss (pips)',
    about:
      'Losses beyond the new stop are cut back to it, except for jumps past the old one. Assumes that no winner would have touched it first: an upper bound.',
    fields: [number('sl', 'New SL (pips):', '100', '10', '10')],
    haircut: [0.55, 0.7],
    reason: 'Intra-bar price path unknown — different SL changes trade outcomes',
    isEstimated: true,
  },
  {
    key: 'maxloss',
    title: 'Per-Trade Max Loss',
    badge: 'ESTIMATED',
    label: 'Cap max loss per trade ($)',
    about:
      'Caps every loss at this amount. Assumes no winning trade would have been stopped first, so the gain shown is an upper bound.',
    fields: [number('maxloss', 'Max loss per trade ($):', '200', '10', '10')],
    haircut: [0.6, 0.75],
    reason: 'Tighter max loss changes which trades survive — winners may be stopped out first',
    isEstimated: true,
  },
  {
    key: 'dir',
    title: 'Direction Filter',
    badge: 'EXACT',
    label: 'Trade one direction only',
    about: 'Excludes all trades in the underperforming direction',
    haircut: [0.1, 0.2],
    reason: 'Exact exclusion — but removes half your edge discovery',
  },
  {
    key: 'profit',
    title: 'Daily Profit Target',
    badge: 'EXACT',
    label: 'Stop trading after daily profit target',
    about: 'Excludes remaining trades once daily profit target is reached',
    fields: [number('profit', 'Daily target ($):', '1000', '100', '100')],
    haircut: [0.15, 0.25],
    reason: 'Chronological filter — near-exact',
  },
];

export const TOGGLES = [...AS_TRADED, ...ESTIMATED];

/** The toggles that are on, as a text to compare: the others change no file. */
export const settingsOf = (toggles: Toggles): string =>
  JSON.stringify(Object.entries(toggles).filter(([, { on }]) => on));

export const activeToggles = (toggles: Toggles): ToggleRow[] => TOGGLES.filter(({ key }) => toggles[key].on);
