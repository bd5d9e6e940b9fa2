import type { Settings } from '../../report_analysis/types';

/** Of a report's inputs. These hours had no trades, so that nothing in the report speaks against them any more. */
export const blockedIn = ({ BlockedHours = '' }: Settings): number[] =>
  (String(BlockedHours).match(/\d+/g) ?? []).map(Number).filter((hour) => hour < 24);

/** Old and new ones, each once, in the order of the day. */
export const withBlocked = (settings: Settings, hours: readonly number[]): number[] =>
  [...new Set([...blockedIn(settings), ...hours])].sort((a, b) => a - b);
