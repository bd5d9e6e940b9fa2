/** Settings of a run, a report, a card or a source, and where two of them differ. */

export type Setting = string | number | boolean | null;
export type SettingList = Readonly<Record<string, Setting>>;

/** A configuration as one record of dotted keys: `{ tf_rr: { M15: 3 } }` as `{ 'tf_rr.M15': 3 }`. Lists become JSON. */
export function flat(config: object | null | undefined, prefix = '', out: Record<string, Setting> = {}) {
  for (const [key, value] of Object.entries(config ?? {})) {
    const path = prefix + key;
    if (Array.isArray(value)) out[path] = JSON.stringify(value);
    else if (value !== null && typeof value === 'object') flat(value, `${path}.`, out);
    else out[path] = value;
  }
  return out;
}

export const sorted = (settings: SettingList): [string, Setting][] =>
  Object.keys(settings)
    .sort()
    .map((key) => [key, settings[key]!]);

const SWITCHES = new Map([
  ['true', 1],
  ['false', 0],
]);

/**
 * A number, or a switch as 1 or 0: a report says "0.50" or "true" where a card has 0.5 or 1. Nothing for texts and
 * enumerations, which each place writes in its own way.
 */
export function figureOf(setting: Setting | undefined): number | undefined {
  const text = String(setting ?? '')
    .trim()
    .toLowerCase();
  const figure = SWITCHES.get(text) ?? (text ? Number(text) : Number.NaN);
  return Number.isFinite(figure) ? figure : undefined;
}

export interface Difference {
  name: string;
  /** What the result was made with. */
  used: Setting;
  /** What stands in the other place. */
  other: Setting;
}

/** For two places that write their words alike. A list, which is JSON here, is no word. */
export const figureOrWord = (setting: Setting): number | string | undefined =>
  figureOf(setting) ?? (typeof setting === 'string' && !setting.startsWith('[') ? setting : undefined);

type Read = (setting: Setting) => number | string | undefined;

/** What both have and is not the same, as `read` reads it, in the order of the result. */
export const differences = (used: SettingList, others: SettingList, read: Read = figureOf): Difference[] =>
  Object.entries(used).flatMap(([name, setting]) => {
    const other = Object.hasOwn(others, name) ? others[name]! : null;
    const [one, two] = [read(setting), read(other)];
    return one === undefined || two === undefined || one === two ? [] : { name, used: setting, other };
  });

const MOST = 5;

/** "a, b, c, d, e and 3 more": a line beside a result stays a line. */
export const firstFew = (texts: readonly string[]): string =>
  texts.slice(0, MOST).join(', ') + (texts.length > MOST ? ` and ${texts.length - MOST} more` : '');
