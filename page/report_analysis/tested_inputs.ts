/** What the loaded backtest ran with, by the names of an Expert Advisor's inputs. */
import { CHOICES, INDICATOR_INPUTS } from '../ea_codegen/indicator_table';
import { CB_INPUTS, type InputRow } from '../ea_codegen/input_table';
import { isLabRun } from './lab_run';
import { SA } from './state';
import type { Analysis, Settings } from './types';

/** Some inputs are declared for features that are on, and of the two limits of a day the chosen one. */
function isDeclared({ emit, path }: InputRow, settings: Settings): boolean {
  if (emit === 'always') return true;
  const [area, group, name] = path.split('.');
  const isOn = settings[`${area}.enabled`] ?? settings[`${area}.${group}.enabled`];
  const other = settings[`${area}.${group}.type`] === 'fixed' ? 'percent' : 'amount';
  return isOn !== false && name !== other;
}

/** Of those that its conditions read, as terminals write them: no other one is declared. */
function ofIndicators(settings: Settings): [string, string | number | boolean][] {
  const lists = Object.values(settings).join();
  return INDICATOR_INPUTS.flatMap(({ input, type, indicator, path }) => {
    const value = settings[path];
    if (value === undefined || !lists.includes(`"indicator":"${indicator}"`)) return [];
    const [number = value] = Object.entries(CHOICES[type] ?? {}).find(([, choice]) => choice === value) ?? [];
    return [[input, number]];
  });
}

/** A run of the Strategy Lab lists its configuration: MetaTrader 5 would ignore those names without a word. */
export function testedInputs(settings: Settings): Settings {
  if (!isLabRun(settings)) return settings;
  const inputs = CB_INPUTS.flatMap((row) => {
    const isThere = row.available !== false && Object.hasOwn(settings, row.path) && isDeclared(row, settings);
    return isThere ? [[row.input, settings[row.path]!] as const] : [];
  });
  return inputs.length ? Object.fromEntries([...inputs, ...ofIndicators(settings)]) : settings;
}

/** The backtest on display, with the inputs as its Expert Advisor calls them. */
export const testedReport = (): Analysis => ({ ...SA, settings: testedInputs(SA.settings) });
