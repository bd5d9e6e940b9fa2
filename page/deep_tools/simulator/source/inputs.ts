/** The toggles' values, for the trader to read: the guards carry their own. */
import { DAY_NAMES } from '../../../base/format';
import { inputGroup, literal, number } from '../../../ea_codegen/mql';
import type { Toggles } from '../types';

const TITLE = '//--- Simulator-Injected Parameters (added by VA-Dedorora)';

type Row = [isOn: boolean, type: string, name: string, value: string, comment: string];

const rows = ({ consec, profit, maxloss }: Toggles, hours: number[], days: number[]): Row[] => [
  [hours.length > 0, 'string', 'Sim_BlockedHours', literal(hours.join()), '[HIGH] Block these hours (0-23)'],
  [
    days.length > 0,
    'string',
    'Sim_BlockedDays',
    literal(days.map((day) => DAY_NAMES[day]).join()),
    '[HIGH] Block these days',
  ],
  [consec.on, 'int', 'Sim_MaxConsec', number(consec.max), '[HIGH] Pause after N losses'],
  [consec.on, 'int', 'Sim_SkipN', number(consec.skip), '[HIGH] Skip N trades after pause'],
  [profit.on, 'double', 'Sim_DailyTarget', number(profit.val), '[HIGH] Daily profit target ($)'],
  [maxloss.on, 'double', 'Sim_MaxTradeLoss', number(maxloss.val), '[EST] Max loss per trade ($)'],
];

export const inputBlock = (toggles: Toggles, { hours, days }: { hours: number[]; days: number[] }): string =>
  [
    TITLE,
    inputGroup('SIM: Optimisation Impact Settings'),
    ...rows(toggles, hours, days)
      .filter(([isOn]) => isOn)
      .map(([, type, name, value, comment]) => `input ${type.padEnd(6)} ${name.padEnd(16)} = ${value}; // ${comment}`),
  ].join('\n');
