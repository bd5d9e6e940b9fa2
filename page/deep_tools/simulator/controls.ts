/** The simulator's toggles and fields: reads what the trader has set, and fills in what the report proposes. */

import { byId } from '../../base/dom';
import { DAY_NAMES } from '../../base/format';
import { deepestFall } from '../../report_analysis/figures/deepest_fall';
import { type Tally, tallyBy } from '../../report_analysis/figures/tally';
import { byHour } from '../../report_analysis/figures/times';
import { extractPercent } from '../../report_analysis/read/grid';
import type { Analysis, Trade } from '../../report_analysis/types';
import { depositOf, shareOfDeposit } from '../report/deposit';
import { inPips } from '../report/own_distance';
import { TOGGLES, type ToggleKey } from './toggles';
import type { Toggles } from './types';

export const tickOf = (key: ToggleKey) => byId<HTMLInputElement>(`sim-chk-${key}`)!;
const fieldOf = (id: string) => byId<HTMLInputElement>(`sim-val-${id}`)!;
export const dayTickOf = (day: string) => byId<HTMLInputElement>(`sim-dow-${day}`)!;

/** The hours of a list such as "22, 23". Parts that are no number are left out. */
const listedHours = (text: string): number[] =>
  text
    .split(',')
    .map((part) => Number.parseInt(part, 10))
    .filter((hour) => !Number.isNaN(hour));

/** An empty field, one that does not read and a typed 0 all act as the default. */
const numberIn = (id: string, otherwise: number): number => Number.parseFloat(fieldOf(id).value) || otherwise;

/** Each toggle with its values, whether it is on or not. */
export function readToggles(): Toggles {
  const on = (key: ToggleKey) => ({ on: tickOf(key).checked });
  return {
    hours: { ...on('hours'), val: listedHours(fieldOf('hours').value) },
    dow: { ...on('dow'), val: DAY_NAMES.filter((day) => dayTickOf(day).checked) },
    lot: { ...on('lot'), val: numberIn('lot', 1) },
    daily: { ...on('daily'), val: numberIn('daily', 500) },
    consec: { ...on('consec'), max: Math.ceil(numberIn('consec', 3)), skip: Math.ceil(numberIn('skip', 3)) },
    hold: { ...on('hold'), val: numberIn('hold', 30) },
    tp: { ...on('tp'), val: numberIn('tp', 200) },
    sl: { ...on('sl'), val: numberIn('sl', 100) },
    maxloss: { ...on('maxloss'), val: numberIn('maxloss', 200) },
    dir: { ...on('dir'), val: fieldOf('dir').value === 'sell' ? 'sell' : 'buy' },
    profit: { ...on('profit'), val: numberIn('profit', 1000) },
  };
}

/** What was written into the fields last, and the trades that proposed it. */
const proposed = { by: undefined as readonly Trade[] | undefined, values: new Map<string, string>() };

function clearDays(): void {
  for (const day of DAY_NAMES) dayTickOf(day).checked = false;
}

/** Switches toggles off and unticks all days. The fields keep their values until the page is opened again. */
export function clearTicks(): void {
  // Fields that the trader has typed into count as untouched again, so that they are filled anew then.
  for (const id of proposed.values.keys()) proposed.values.set(id, fieldOf(id).value);
  for (const { key } of TOGGLES) tickOf(key).checked = false;
  clearDays();
}

const FEWEST = 3;

/** The hours or days that lost, the worst first. A few trades say nothing. */
const losing = <K>(groups: readonly (Tally & { key: K })[]): K[] =>
  groups
    .filter(({ n, net }) => n >= FEWEST && net < 0)
    .sort((a, b) => a.net - b.net)
    .map(({ key }) => key);

export const losingDays = (trades: readonly Trade[]): string[] =>
  losing(tallyBy<string>(trades, DAY_NAMES, ({ dow }) => dow));

const MOST_HOURS = 6;

/**
 * Writes the values that a report proposes into the fields, and empties those for which it proposes none: the earlier
 * values and ticked days belong to the report before. What the trader has typed and ticked for this report stays. No
 * toggle is switched.
 */
export function fillIn(report: Pick<Analysis, 'trades' | 'summary' | 'settings'>, isOurs: boolean): void {
  const { trades, summary, settings } = report;
  const isNext = trades !== proposed.by;
  proposed.by = trades;
  if (isNext) clearDays();
  const put = (id: string, value: string | number) => {
    const field = fieldOf(id);
    if (isNext || field.value === proposed.values.get(id)) field.value = String(value);
    proposed.values.set(id, String(value));
  };
  const hours = losing(byHour(trades)).slice(0, MOST_HOURS);
  put('hours', hours.join(','));
  const limit = shareOfDeposit(summary, 0.02);
  // For a deposit of 1,000, a limit rounded to 0 would act as the default of 500: half of the account.
  put('daily', Math.round((0.02 * depositOf(summary)) / 50) * 50 || limit);
  put('maxloss', limit);
  put('profit', shareOfDeposit(summary, 0.1));
  for (const [id, input, usual] of [
    ['tp', 'BuyTakeProfit', 200],
    ['sl', 'BuyStopLoss', 100],
  ] as const)
    put(id, inPips(report, input, Number.parseFloat(String(settings[input])), isOurs) || usual);
  const drawdown = Math.max(extractPercent(summary.max_dd_bal), deepestFall(trades, summary).percent);
  put('lot', drawdown > 25 ? '0.7' : '1.0');
}
