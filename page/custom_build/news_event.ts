import type { NewsEvent } from './records';

/** "2026.01.09" and "13:30" as a moment that exists: JavaScript takes 30 February for 2 March, MQL5 refuses it. */
export function hasMoment({ date, time }: NewsEvent): boolean {
  const moment = new Date(`${date.replaceAll('.', '-')}T${time}Z`);
  return (
    !Number.isNaN(moment.getTime()) && moment.toISOString().slice(0, 16).replaceAll('-', '.') === `${date}T${time}`
  );
}
