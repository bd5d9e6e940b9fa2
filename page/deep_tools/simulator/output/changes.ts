/** What the toggles ask of the Expert Advisor's inputs, and which of it those inputs can take. */
import type { Settings } from '../../../report_analysis/types';
import { listedHours } from '../controls';
import { DAILY_LIMITS, isLotInput, LEAST_LOTS } from '../shared_inputs';
import type { ToggleKey } from '../toggles';
import type { Toggles } from '../types';

export interface Assignment {
  name: string;
  value: string;
  /** Why this input cannot take the value, though the Expert Advisor has it. */
  unfit?: string;
}

export interface Change {
  /** Their names, of which the first decides whether the change counts as written. */
  param: string;
  inputs: readonly Assignment[];
  from: string;
  to: string;
  kind: 'As traded' | 'Estimated' | 'Note';
  remark?: string;
}

/** The inputs that the backtest ran with. */
export interface OwnInputs {
  settings: Settings;
  /** Whether the trader's source calls it a percentage. */
  isPercent: (name: string) => boolean;
  /** Whether it calls it "(shown only)": no code reads the input. */
  isShownOnly: (name: string) => boolean;
}

const valueIn = ({ settings }: OwnInputs, name: string): string => String(settings[name] ?? '').trim();

/** Those that have a value, else the one that would have to exist. */
function carried(own: OwnInputs, names: readonly string[], otherwise = names[0]!): string[] {
  const found = names.filter((name) => valueIn(own, name));
  return found.length ? found : [otherwise];
}

const isNumber = (own: string): boolean => own !== '' && Number.isFinite(Number(own));

/** By what the report shows of an input: an enumeration shows its number, and "BUY" would mean anything there. */
const TAKES = {
  amount: isNumber,
  /** Scaled by its own value, whatever it measures */
  size: isNumber,
  hours: (own: string) => /^[\d\s,;]*$/.test(own),
  words: (own: string) => !/^([\d\s,;.+-]+|true|false)$/i.test(own),
};

function assign(own: OwnInputs, name: string, value: string, kind: keyof typeof TAKES): Assignment {
  const isOther = Object.hasOwn(own.settings, name) && !TAKES[kind](valueIn(own, name));
  const isShare = kind === 'amount' && own.isPercent(name);
  const reasons = [
    own.isShownOnly(name) && 'no code of the Expert Advisor reads it',
    isOther && 'it takes another kind of value',
    isShare && 'it is a percentage',
  ];
  return { name, value, unfit: reasons.find((reason) => reason !== false) };
}

const change = (
  own: OwnInputs,
  inputs: readonly Assignment[],
  more: Pick<Change, 'kind' | 'remark'> & { none: string },
): Change => ({
  param: inputs.map(({ name }) => name).join('/'),
  inputs,
  from: valueIn(own, inputs[0]!.name) || more.none,
  to: inputs[0]!.value,
  kind: more.kind,
  remark: more.remark,
});

/** Of both sides. An input that serves both stands for them where neither side has its own. */
function distance(own: OwnInputs, what: 'TakeProfit' | 'StopLoss', value: number): Change {
  const sides = [`Buy${what}`, `Sell${what}`].map((name) => [name, `${name}Pips`]);
  const hasSides = sides.flat().some((name) => valueIn(own, name));
  const names = !hasSides && valueIn(own, what) ? [what] : sides.flatMap((side) => carried(own, side));
  const inputs = names.map((name) => assign(own, name, String(value), 'amount'));
  return change(own, inputs, { kind: 'Estimated', none: '?' });
}

/** Each by its own value. One of 0 is switched off, and stays so. */
function lots(own: OwnInputs, multiplier: number): Change[] {
  if (multiplier === 1) return [];
  const used = Object.keys(own.settings).filter((name) => isLotInput(name) && Number(valueIn(own, name)) > 0);
  return (used.length ? used : ['LotSize']).map((name) => {
    const scaled = Number(((Number(valueIn(own, name)) || 0.1) * multiplier).toFixed(2));
    const input = assign(own, name, String(Math.max(scaled, LEAST_LOTS)), 'size');
    const remark =
      scaled < LEAST_LOTS ? `${LEAST_LOTS} is the smallest value; the multiplier would give less` : undefined;
    return change(own, [input], { kind: 'As traded', none: '0.1', remark });
  });
}

function dailyLimit(own: OwnInputs, limit: number): Change {
  const names = carried(own, DAILY_LIMITS, 'MaxDailyLoss');
  const inputs = names.map((name) => assign(own, name, String(limit), 'amount'));
  const before = Number(valueIn(own, inputs[0]!.name));
  const remark = before > 0 && limit > before ? 'This loosens the limit the backtest ran with' : undefined;
  return change(own, inputs, { kind: 'As traded', none: '?', remark });
}

/** What the backtest already left out has no trades in it, and stays blocked. */
function blocked(own: OwnInputs, names: readonly string[], kind: 'hours' | 'words', chosen: readonly string[]): Change {
  const inputs = carried(own, names).map((name) => {
    const before = kind === 'hours' ? listedHours(valueIn(own, name)).map(String) : valueIn(own, name).split(/[\s,;]+/);
    const all = new Set([...before.filter(Boolean), ...chosen]);
    return assign(own, name, [...all].join(','), kind);
  });
  return change(own, inputs, { kind: 'As traded', none: '(none)' });
}

function direction(own: OwnInputs, side: string): Change {
  const names = carried(own, ['TradeDirection', 'Direction']);
  const inputs = names.map((name) => assign(own, name, side, 'words'));
  return change(own, inputs, { kind: 'As traded', none: 'BOTH' });
}

const drawdownNote = (own: OwnInputs): Change[] => {
  const from = valueIn(own, 'MaxDrawdownPercent');
  return from
    ? [{ param: 'MaxDrawdownPercent', inputs: [], from, to: 'unchanged (use per-trade SL)', kind: 'Note' }]
    : [];
};

/** In the order of the preset's notes. The other toggles have no input that Expert Advisors share. */
const CHANGES: Partial<Record<ToggleKey, (own: OwnInputs, toggles: Toggles) => Change | Change[]>> = {
  tp: (own, { tp }) => distance(own, 'TakeProfit', tp.val),
  sl: (own, { sl }) => distance(own, 'StopLoss', sl.val),
  lot: (own, { lot }) => lots(own, lot.val),
  daily: (own, { daily }) => dailyLimit(own, Math.abs(daily.val)),
  maxloss: drawdownNote,
  hours: (own, { hours }) => (hours.val.length ? blocked(own, ['BlockedHours'], 'hours', hours.val.map(String)) : []),
  dow: (own, { dow }) => (dow.val.length ? blocked(own, ['BlockedDays'], 'words', dow.val) : []),
  dir: (own, { dir }) => direction(own, dir.val.toUpperCase()),
};

export const plannedChanges = (toggles: Toggles, own: OwnInputs): Change[] =>
  Object.entries(CHANGES).flatMap(([key, plan]) => (toggles[key as ToggleKey].on ? plan(own, toggles) : []));
