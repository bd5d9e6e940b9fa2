import { fmt, timeText } from '../../base/format';

/** "12,345" */
export const countText = (count: number): string => (count ? fmt(count) : '0');

/** "1 run", "2 runs" */
export const plural = (count: number, what: string): string => `${countText(count)} ${what}${count === 1 ? '' : 's'}`;

/** "2026.01.05 23:59" */
export const minuteText = (t: number): string => timeText(t).slice(0, 16);

/** "2026.01.05 10:00 → 2026.01.06 11:30 (25.5 h)" */
export const spanText = (from: number, to: number, remark = ''): string =>
  `${minuteText(from)} → ${minuteText(to)} (${Math.round((to - from) / 360_000) / 10} h${remark})`;
