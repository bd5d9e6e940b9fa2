import { SA } from '../../report_analysis/state';

const listed = (text: unknown): number[] =>
  String(text ?? '')
    .split(/[^\d]+/)
    .filter(Boolean)
    .map(Number)
    .filter((hour) => hour < 24);

/** Of the report on display. They had no trades, so that nothing in it speaks against them any more. */
export const blockedInReport = (): number[] => listed(SA.settings.BlockedHours);

/** Old and new ones, each once, in the order of the day. */
export const withBlocked = (hours: readonly number[]): number[] =>
  [...new Set([...blockedInReport(), ...hours])].sort((a, b) => a - b);
