/** The toggles as values of inputs that Expert Advisors share. */
import type { Input } from '../../../mql_tools/source/reading/view';
import { markOf, type ValueChange } from '../../source/changed_source';
import type { Expert } from '../../source/expert';
import { refusal } from '../../source/refusal';
import { isLotInput, LEAST_LOTS } from '../shared_inputs';
import type { ToggleKey } from '../toggles';
import type { Toggles } from '../types';

interface Wish {
  toggle: ToggleKey;
  names: readonly string[];
  /** As MQL5. */
  value: string;
}

const sides = (name: string, short: string): string[] => [
  ...[`Buy${name}`, `Sell${name}`, name],
  ...[`Buy${short}`, `Sell${short}`, short],
  ...[`Buy${name}Pips`, `Sell${name}Pips`],
];

const wishes = ({ tp, sl, daily, dir, consec, profit }: Toggles): Wish[] => [
  { toggle: 'tp', names: sides('TakeProfit', 'TP'), value: String(tp.val) },
  { toggle: 'sl', names: sides('StopLoss', 'SL'), value: String(sl.val) },
  {
    toggle: 'daily',
    names: ['MaxDailyLoss', 'MaxDailyLossUSD', 'DailyMaxLoss', 'MaxDailyDrawdown', 'MaxDailyLossAmount'],
    value: String(Math.abs(daily.val)),
  },
  { toggle: 'dir', names: ['TradeDirection', 'Direction', 'TradingMode'], value: `"${dir.val.toUpperCase()}"` },
  { toggle: 'dir', names: ['TradeDir'], value: dir.val === 'buy' ? '0' : '1' },
  { toggle: 'dir', names: ['AllowBuy'], value: String(dir.val === 'buy') },
  { toggle: 'dir', names: ['AllowSell'], value: String(dir.val === 'sell') },
  { toggle: 'consec', names: ['MaxConsecLosses', 'ConsecutiveLosses', 'MaxLossStreak'], value: String(consec.max) },
  { toggle: 'consec', names: ['PauseTrades', 'SkipAfterLoss'], value: String(consec.skip) },
  {
    toggle: 'profit',
    names: ['DailyProfitTarget', 'MaxDailyProfit', 'ProfitTarget', 'DailyTarget'],
    value: String(profit.val),
  },
];

/** Each by its own value. One of 0 is switched off, and stays so. */
const lotsOf = ({ source }: Expert): Input[] =>
  source.inputs.filter(
    ({ name, type, value }) => isLotInput(name) && type === 'double' && /^[\d.]+$/.test(value) && Number(value) > 0,
  );

export interface ValueChanges {
  changes: ValueChange[];
  /** The toggles that they carry out. */
  done: ReadonlySet<ToggleKey>;
  /** Why inputs that are there cannot take a value. */
  refused: { toggle: ToggleKey; reason: string }[];
}

export function valueChanges(expert: Expert, toggles: Toggles): ValueChanges {
  const changes: ValueChange[] = [];
  const done = new Set<ToggleKey>();
  const refused: ValueChanges['refused'] = [];
  const declared = (name: string): Input[] => expert.source.inputs.filter((input) => input.name === name);
  for (const { toggle, names, value } of wishes(toggles).filter(({ toggle: key }) => toggles[key].on))
    for (const name of names.filter((wanted) => declared(wanted).length)) {
      const reason = refusal(expert, name, value);
      if (reason) {
        refused.push({ toggle, reason: `${name}: ${reason}` });
        continue;
      }
      done.add(toggle);
      const others = declared(name).filter((input) => input.value !== value);
      changes.push(...others.map((input) => ({ input, value, mark: markOf('SIM OPTIMISED', input.value) })));
    }
  const { on, val: factor } = toggles.lot;
  for (const input of on && factor !== 1 ? lotsOf(expert) : []) {
    const scaled = Number((Number(input.value) * factor).toFixed(2));
    if (scaled < LEAST_LOTS)
      refused.push({ toggle: 'lot', reason: `${input.name} stays at ${LEAST_LOTS}, the multiplier would give less` });
    done.add('lot');
    const value = Math.max(scaled, LEAST_LOTS).toFixed(2);
    if (Number(value) !== Number(input.value))
      changes.push({ input, value, mark: markOf('SIM OPTIMISED', `${input.value}, x${factor}`) });
  }
  return { changes, done, refused };
}
