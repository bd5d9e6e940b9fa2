/** The toggles as values of inputs that Expert Advisors share. */
import { literal } from '../../../ea_codegen/mql';
import { unquoted } from '../../../mql_tools/source/changes/typed_value';
import type { Input } from '../../../mql_tools/source/reading/view';
import { isBuy } from '../../../report_analysis/trade';
import type { Analysis } from '../../../report_analysis/types';
import { ownDistance } from '../../report/own_distance';
import { markOf, type ValueChange } from '../../source/changed_source';
import type { Expert } from '../../source/expert';
import { ownLimit } from '../../source/limits';
import { refusal } from '../../source/refusal';
import { isLotInput, scaledLots } from '../shared_inputs';
import { SIDE_TEXTS, saysLong, sideLike, sideSwitches } from '../side';
import type { ToggleKey } from '../toggles';
import type { Toggles } from '../types';

const DAILY_LOSSES = ['MaxDailyLoss', 'MaxDailyLossUSD', 'DailyMaxLoss', 'MaxDailyDrawdown', 'MaxDailyLossAmount'];
const LOSSES_IN_A_ROW = ['MaxConsecLosses', 'ConsecutiveLosses', 'MaxLossStreak'];
const PAUSES = ['PauseTrades', 'SkipAfterLoss'];
const DAILY_PROFITS = ['DailyProfitTarget', 'MaxDailyProfit', 'ProfitTarget', 'DailyTarget'];

type Report = Pick<Analysis, 'settings' | 'trades' | 'summary'>;

interface Wish {
  toggle: ToggleKey;
  name: string;
  /** As MQL5. */
  value: string;
  /** Why the input cannot take it, where the report tells. */
  unfit?: string;
  /** What the value means, where that does not show. */
  meaning?: string;
  /** The value that was tested, where that takes the place of a looser limit. */
  tested?: string;
}

/** One limit for all names that its input may have. */
const limits = (toggle: ToggleKey, names: string[], wanted: number, expert: Expert, { settings }: Report): Wish[] =>
  names.map((name) => {
    const limit = ownLimit(expert, name, wanted, settings[name]);
    return { toggle, name, ...limit, meaning: limit.tested && 'as tested' };
  });

const sides = (name: string, short: string): string[] => [
  ...[`Buy${name}`, `Sell${name}`, name],
  ...[`Buy${short}`, `Sell${short}`, short],
  ...[`Buy${name}Pips`, `Sell${name}Pips`],
];

const distances = (toggle: 'tp' | 'sl', names: string[], pips: number, { isOwn }: Expert, report: Report): Wish[] =>
  names.map((name) => ({
    ...{ toggle, name, value: '' },
    ...ownDistance(report, name, pips, isOwn),
    ...(!isOwn && { meaning: `${pips} pips` }),
  }));

/** Sets `TradeDir`: 0 is BUY and 1 is SELL, unless the backtest traded both sides with one of them. */
function sideByNumber({ val }: Toggles['dir'], { settings, trades }: Report): Wish {
  const tested = String(settings.TradeDir ?? '');
  const isBoth = /^[01]$/.test(tested) && trades.some(isBuy) && !trades.every(isBuy);
  return {
    ...{ toggle: 'dir', name: 'TradeDir', value: val === 'buy' ? '0' : '1' },
    ...(isBoth && { unfit: `with ${tested} the backtest traded both sides` }),
  };
}

function side(dir: Toggles['dir'], { source }: Expert, report: Report): Wish[] {
  const texts = SIDE_TEXTS.flatMap((name): Wish[] => {
    const input = source.input(name);
    const word = sideLike(unquoted(input?.value ?? ''), dir.val, saysLong(source, name));
    const isHeading = input?.type === 'string' && !word;
    return isHeading ? [] : [{ toggle: 'dir', name, value: literal(word ?? dir.val.toUpperCase()) }];
  });
  const switches = sideSwitches(dir.val);
  return [
    ...texts,
    sideByNumber(dir, report),
    ...(source.input(switches[0]!.name) ? switches.map((one): Wish => ({ toggle: 'dir', ...one })) : []),
  ];
}

const wishes = (toggles: Toggles, expert: Expert, report: Report): Wish[] => [
  ...distances('tp', sides('TakeProfit', 'TP'), toggles.tp.val, expert, report),
  ...distances('sl', sides('StopLoss', 'SL'), toggles.sl.val, expert, report),
  ...limits('daily', DAILY_LOSSES, toggles.daily.val, expert, report),
  ...side(toggles.dir, expert, report),
  ...limits('consec', LOSSES_IN_A_ROW, toggles.consec.max, expert, report),
  ...limits('consec', PAUSES, toggles.consec.skip, expert, report),
  ...limits('profit', DAILY_PROFITS, toggles.profit.val, expert, report),
];

/** The lot inputs of a source. One of 0 is switched off, and stays so. */
const lotsOf = ({ source }: Expert): Input[] =>
  source.inputs.filter(
    ({ name, type, value }) => isLotInput(name) && type === 'double' && /^[\d.]+$/.test(value) && Number(value) > 0,
  );

export interface ValueChanges {
  changes: (ValueChange & { toggle: ToggleKey })[];
  /** The toggles that the source carries out through its inputs. */
  done: ReadonlySet<ToggleKey>;
  /** Why an input that is there cannot take a value, or a limit in the code stays as it was. */
  refused: { toggle: ToggleKey; reason: string }[];
}

export function valueChanges(expert: Expert, toggles: Toggles, report: Report): ValueChanges {
  const changes: ValueChanges['changes'] = [];
  const done = new Set<ToggleKey>();
  const refused: ValueChanges['refused'] = [];
  const wanted = wishes(toggles, expert, report).filter(
    ({ toggle, name }) => toggles[toggle].on && expert.source.input(name),
  );
  for (const { toggle, name, value, unfit, meaning, tested } of wanted) {
    const reason = unfit ?? refusal(expert, name, value);
    if (reason) {
      refused.push({ toggle, reason: `${name}: ${reason}` });
      continue;
    }
    if (tested) refused.push({ toggle, reason: `${name}: the tested ${tested} looks stricter` });
    done.add(toggle);
    const others = expert.source.inputs.filter((input) => input.name === name && input.value !== value);
    for (const input of others) {
      const was = [input.value, meaning].filter(Boolean).join(', now ');
      changes.push({ toggle, input, value, mark: markOf('SIM OPTIMISED', was) });
    }
  }
  const { on, val: factor } = toggles.lot;
  for (const input of on && factor !== 1 ? lotsOf(expert) : []) {
    const { value: lots, decimals, least } = scaledLots(Number(input.value), factor);
    if (least)
      refused.push({ toggle: 'lot', reason: `${input.name} stays at ${least}, the multiplier would give less` });
    done.add('lot');
    const value = lots.toFixed(decimals);
    if (Number(value) !== Number(input.value))
      changes.push({ toggle: 'lot', input, value, mark: markOf('SIM OPTIMISED', `${input.value}, x${factor}`) });
  }
  return { changes, done, refused };
}
