/** What the toggles ask of the Expert Advisor's inputs, and which of it those inputs can take. */
import type { Settings } from '../../../report_analysis/types';
import { dayList, hourList, hoursLike } from '../../report/blocked_lists';
import type { ownDistance } from '../../report/own_distance';
import { limitLike, stricterThan } from '../../source/limits';
import { DAILY_LIMITS, isLotInput, scaledLots } from '../shared_inputs';
import { SIDE_TEXTS, sideLike, sideSwitches } from '../side';
import type { ToggleKey } from '../toggles';
import type { Toggles } from '../types';

export interface Assignment {
  name: string;
  value: string;
  /** Why this input cannot take the value, though the Expert Advisor has it. */
  unfit?: string;
}

export interface Change {
  /** The names of the inputs. */
  param: string;
  /** The first one decides whether the change counts as written. */
  inputs: readonly Assignment[];
  from: string;
  to: string;
  kind: 'As traded' | 'Estimated' | 'Note';
  remark?: string;
}

/** The inputs that the backtest ran with. */
export interface OwnInputs {
  settings: Settings;
  /** The value with which the trader's source starts an input. */
  written: (name: string) => string;
  /** Whether the trader's source calls an input a percentage. */
  isPercent: (name: string) => boolean;
  /** Whether the source calls an input "(shown only)": no code reads it. */
  isShownOnly: (name: string) => boolean;
  /** Whether the source calls a side "long" beside an input. */
  saysLong: (name: string) => boolean;
  /** A distance in pips as the input counts it. */
  distance: (name: string, pips: number) => ReturnType<typeof ownDistance>;
}

const valueIn = ({ settings }: OwnInputs, name: string): string => String(settings[name] ?? '').trim();

/** The inputs of a list that have a value. If none has one: the input that would have to exist. */
function carried(own: OwnInputs, names: readonly string[], otherwise = names[0]!): string[] {
  const found = names.filter((name) => valueIn(own, name));
  return found.length ? found : [otherwise];
}

const isNumber = (own: string): boolean => own !== '' && Number.isFinite(Number(own));

/** Whether an input takes a kind of value, by its value in the report. An enumeration shows a number, not "BUY". */
const TAKES = {
  amount: isNumber,
  /** For lots, which are multiplied: their unit does not matter. */
  size: isNumber,
  hours: (own: string) => hourList(own) !== undefined,
  days: (own: string) => dayList(own) !== undefined,
  side: (own: string) => sideLike(own, 'buy', false) !== undefined,
  switch: (own: string) => /^(?:true|false)$/i.test(own),
};

function assign(own: OwnInputs, name: string, value: string, kind: keyof typeof TAKES): Assignment {
  const isOther = Object.hasOwn(own.settings, name) && !TAKES[kind](valueIn(own, name));
  const isShare = kind === 'amount' && own.isPercent(name);
  const reasons = [
    own.isShownOnly(name) && 'no code of the Expert Advisor reads it',
    isOther &&
      (kind === 'hours' || kind === 'days' ? 'it holds its times in another form' : 'it takes another kind of value'),
    isShare && 'it is a percentage',
  ];
  return { name, value, unfit: reasons.find((reason) => reason !== false) };
}

const change = (
  own: OwnInputs,
  inputs: readonly Assignment[],
  more: Pick<Change, 'kind' | 'remark'> & { none: string },
): Change => {
  // When all inputs change alike, that is shown once.
  const there = inputs.filter(({ name }) => Object.hasOwn(own.settings, name));
  const isSame = new Set(there.map(({ name, value }) => `${valueIn(own, name)} → ${value}`)).size < 2;
  const shown = isSame ? [there[0] ?? inputs[0]!] : there;
  return {
    param: inputs.map(({ name }) => name).join('/'),
    inputs,
    from: shown.map(({ name }) => valueIn(own, name) || more.none).join('/'),
    to: shown.map(({ value }) => value).join('/'),
    kind: more.kind,
    remark: more.remark,
  };
};

/** The targets or stops of both sides, or the one input for both where neither side has its own. */
function distance(own: OwnInputs, what: 'TakeProfit' | 'StopLoss', pips: number): Change {
  const sides = [`Buy${what}`, `Sell${what}`].map((name) => [name, `${name}Pips`]);
  const hasSides = sides.flat().some((name) => valueIn(own, name));
  const names = !hasSides && valueIn(own, what) ? [what] : sides.flatMap((side) => carried(own, side));
  const typed = `${pips} pips`;
  const inputs = names.map((name): Assignment => {
    if (!Object.hasOwn(own.settings, name)) return { name, value: String(pips) };
    const { value = typed, unfit } = own.distance(name, pips);
    const input = assign(own, name, value, 'amount');
    return { ...input, unfit: input.unfit ?? unfit };
  });
  const isOther = inputs.some(({ value }) => value !== typed && value !== String(pips));
  return change(own, inputs, {
    ...{ kind: 'Estimated', none: '?' },
    remark: isOther ? `${typed}, as this EA counts them` : undefined,
  });
}

/** Scales each lot input by its own value. One of 0 is switched off, and stays so. */
function lots(own: OwnInputs, multiplier: number): Change[] {
  if (multiplier === 1) return [];
  const used = Object.keys(own.settings).filter((name) => isLotInput(name) && Number(valueIn(own, name)) > 0);
  return (used.length ? used : ['LotSize']).map((name) => {
    const { value, least } = scaledLots(Number(valueIn(own, name)) || 0.1, multiplier);
    const input = assign(own, name, String(value), 'size');
    const remark = least ? `${least} is the smallest value; the multiplier would give less` : undefined;
    return change(own, [input], { kind: 'As traded', none: '0.1', remark });
  });
}

function dailyLimit(own: OwnInputs, limit: number): Change {
  const names = carried(own, DAILY_LIMITS, 'MaxDailyLoss');
  const inputs = names.map((name) => assign(own, name, limitLike(valueIn(own, name), limit), 'amount'));
  const loosens = (values: string[]) => stricterThan(limit, names[0]!, values) !== undefined;
  const tested = loosens(names.map((name) => valueIn(own, name))) && 'the limit the backtest ran with';
  const loosened = tested || (loosens(names.map(own.written)) && 'the limit of your source');
  const remark = loosened ? `This loosens ${loosened}` : undefined;
  return change(own, inputs, { kind: 'As traded', none: '?', remark });
}

/**
 * Blocks the chosen hours or days. Those that the backtest already blocked have no trades in the report, and stay
 * blocked.
 */
function blocked(own: OwnInputs, name: string, kind: 'hours' | 'days', chosen: readonly (string | number)[]): Change {
  const before = (kind === 'hours' ? hourList : dayList)(valueIn(own, name)) ?? [];
  const list = [...new Set([...before, ...chosen])].join(',');
  const input = assign(own, name, kind === 'hours' ? hoursLike(valueIn(own, name), list) : list, kind);
  return change(own, [input], { kind: 'As traded', none: '(none)' });
}

/**
 * Keeps one side, by texts such as `TradeDirection` and by switches such as `AllowSell`. The switches count only if one
 * of them closes the other side.
 */
function direction(own: OwnInputs, side: Toggles['dir']['val']): Change {
  const has = (name: string) => Object.hasOwn(own.settings, name);
  const say = (name: string) =>
    assign(own, name, sideLike(valueIn(own, name), side, own.saysLong(name)) ?? side.toUpperCase(), 'side');
  const texts = SIDE_TEXTS.filter((name) => TAKES.side(valueIn(own, name))).map(say);
  const switches = sideSwitches(side);
  const switched = has(switches[0]!.name) ? switches.filter(({ name }) => has(name)) : [];
  const inputs = [...texts, ...switched.map(({ name, value }) => assign(own, name, value, 'switch'))];
  const others = SIDE_TEXTS.filter(has);
  return change(own, inputs.length ? inputs : (others.length ? others : SIDE_TEXTS.slice(0, 1)).map(say), {
    kind: 'As traded',
    none: 'BOTH',
  });
}

const drawdownNote = (own: OwnInputs): Change[] => {
  const from = valueIn(own, 'MaxDrawdownPercent');
  return from
    ? [{ param: 'MaxDrawdownPercent', inputs: [], from, to: 'unchanged (use per-trade SL)', kind: 'Note' }]
    : [];
};

/** The changes by toggle, in the order of the preset's notes. The other toggles change nothing in a preset. */
const CHANGES: Partial<Record<ToggleKey, (own: OwnInputs, toggles: Toggles) => Change | Change[]>> = {
  tp: (own, { tp }) => distance(own, 'TakeProfit', tp.val),
  sl: (own, { sl }) => distance(own, 'StopLoss', sl.val),
  lot: (own, { lot }) => lots(own, lot.val),
  daily: (own, { daily }) => dailyLimit(own, Math.abs(daily.val)),
  maxloss: drawdownNote,
  hours: (own, { hours }) => (hours.val.length ? blocked(own, 'BlockedHours', 'hours', hours.val) : []),
  dow: (own, { dow }) => (dow.val.length ? blocked(own, 'BlockedDays', 'days', dow.val) : []),
  dir: (own, { dir }) => direction(own, dir.val),
};

export const plannedChanges = (toggles: Toggles, own: OwnInputs): Change[] =>
  Object.entries(CHANGES).flatMap(([key, plan]) => (toggles[key as ToggleKey].on ? plan(own, toggles) : []));
