import type { Trade } from '../../report_analysis/types';

/** Works out what to suggest for these trades, and shows it. */
export function buildBlueprint(_trades: readonly Trade[]): void {}
