/** A source beside the report of a test: whether both are of one Expert Advisor, and where the tester ran other values. */
import { differences, figureOf, type Setting, type SettingList } from '../../../base/settings';
import { isMqlName, mqlPattern } from '../../../strategy/mql_pattern';
import { macrosIn } from '../reading/macros';
import { type Input, SourceView } from '../reading/view';
import { includesOthers } from './unread';

/** Timeframes by their numbers, which reports show. */
const PERIODS = new Map<string, number>([
  ['CURRENT', 0],
  ...[1, 2, 3, 4, 5, 6, 10, 12, 15, 20, 30].map((minutes) => [`M${minutes}`, minutes] as const),
  ...[1, 2, 3, 4, 6, 8, 12].map((hours) => [`H${hours}`, 0x4000 + hours] as const),
  ...Object.entries({ D1: 0x4018, W1: 0x8001, MN1: 0xc001 }),
]);

const figure = (setting: Setting): number | undefined =>
  PERIODS.get(/^PERIOD_(\w+)$/.exec(String(setting))?.[1] ?? '') ?? figureOf(setting);

/** Which of two macros with one name counts, only the compiler knows. */
const isDefinedOnce = ({ code }: SourceView, name: string): boolean =>
  code.match(mqlPattern(`#[ \\t]*define[ \\t]+${name}\\b`, 'g'))?.length === 1;

/** A value, a macro that stands for one, or a product such as `24 * 60`; nothing for what else may stand there. */
function constant(source: SourceView, written: string, depth = 3): number | undefined {
  const value = written.trim().replace(/^\(([^()]*)\)$/, '$1');
  const macro = macrosIn(source).get(value);
  if (macro !== undefined)
    return depth && isDefinedOnce(source, value) ? constant(source, macro, depth - 1) : undefined;
  const factors = value.split('*').map((factor) => figure(factor) ?? Number.NaN);
  // 3 * 0.1 is 0.3 in a report.
  return figureOf(Number(factors.reduce((product, factor) => product * factor).toPrecision(15)));
}

/** Each Expert Advisor on an account has its own. */
const isMagic = ({ type, name, caption }: Input): boolean => type !== 'bool' && /magic/i.test(name + caption);

function shown({ type }: Input, value: Setting): string {
  if (type === 'bool') return String(Boolean(value));
  const period = type === 'ENUM_TIMEFRAMES' && [...PERIODS].find(([, number]) => number === value)?.[0];
  return period || String(value);
}

export interface OtherStart {
  name: string;
  /** What the terminal shows in place of the name; may be empty. */
  caption: string;
  tested: string;
  start: string;
}

/**
 * The inputs that `changed`, made from this source, starts with other values than were tested. What was changed on the way
 * is meant to differ. Texts and the choices of an enumeration are not compared.
 */
export function otherStarts(source: SourceView, changed: string, tested: SettingList): OtherStart[] {
  // Of two inputs with one name, as of two macros, only the compiler knows which one counts.
  const names = source.inputs.map(({ name }) => name);
  const isSure = ({ name }: Input) => names.indexOf(name) === names.lastIndexOf(name);
  const compared = source.inputs.filter((input) => isSure(input) && !isMagic(input));
  const starts = Object.fromEntries(compared.map(({ name, value }) => [name, constant(source, value) ?? null]));
  const figures = Object.fromEntries(Object.entries(tested).map(([name, value]) => [name, figure(value) ?? null]));
  const others = differences(figures, starts);
  const result = others.length ? new SourceView(changed) : source;
  return others.flatMap(({ name, used, other }) => {
    const input = source.input(name)!;
    if (result.input(name)?.value !== input.value) return [];
    return { name, caption: input.caption, tested: shown(input, used), start: shown(input, other) };
  });
}

/** So many names in common are no chance. */
const MANY = 5;

/**
 * How many of a report's inputs a source has, where that tells of another Expert Advisor. An earlier version has fewer
 * inputs, and some may stand in files that it includes: then the report has those of the source.
 */
export function mismatch(source: SourceView, tested: SettingList): { found: number; all: number } | undefined {
  const names = Object.keys(tested).filter(isMqlName);
  const own = new Set(source.inputs.map(({ name }) => name));
  const found = names.filter((name) => own.has(name)).length;
  if (!own.size || found >= names.length / 2) return undefined;
  const isPart = found >= own.size / 2 && (found >= MANY || includesOthers(source));
  return isPart ? undefined : { found, all: names.length };
}
