/** Inputs that only show what the guards in the code do: the guards carry their own values. */
import { DAY_NAMES } from '../../../base/format';
import { inputGroup, literal, numberLiteral, SHOWN_ONLY } from '../../../ea_codegen/mql';
import type { Toggles } from '../types';

const TITLE = '//--- Simulator-Injected Parameters (added by VA-Dedorora)';

type Row = [isOn: boolean, type: string, name: string, value: string, comment: string];

const rows = ({ consec }: Toggles, hours: number[], days: number[]): Row[] => [
  [hours.length > 0, 'string', 'Sim_BlockedHours', literal(hours.join()), '[HIGH] Block these hours (0-23)'],
  [
    days.length > 0,
    'string',
    'Sim_BlockedDays',
    literal(days.map((day) => DAY_NAMES[day]).join()),
    '[HIGH] Block these days',
  ],
  [consec.on, 'int', 'Sim_MaxConsec', numberLiteral(consec.max), '[HIGH] Pause after N losses'],
  [consec.on, 'int', 'Sim_SkipN', numberLiteral(consec.skip), '[HIGH] Skip N trades after pause'],
];

/** The inputs as MQL5; empty where no guard has a value to show. */
export function inputBlock(toggles: Toggles, { hours, days }: { hours: number[]; days: number[] }): string {
  const shown = rows(toggles, hours, days)
    .filter(([isOn]) => isOn)
    .map(
      ([, type, name, value, comment]) =>
        `input ${type.padEnd(6)} ${name.padEnd(16)} = ${value}; // ${comment}${SHOWN_ONLY}`,
    );
  return shown.length ? [TITLE, inputGroup('SIM: Optimisation Impact Settings'), ...shown].join('\n') : '';
}
