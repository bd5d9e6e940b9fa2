import type { PatchRecord } from '../../source/changes/patch_record';

export interface Projection {
  net: number;
  gain: number;
  projected: number;
  /** The gain as a share of the net profit. */
  percent: number;
}

/** The optimised source, and what is said of it above the source and beside it. */
export interface Optimised {
  code: string;
  applied: readonly PatchRecord[];
  /** How many changes of the plan it does not hold. */
  notApplied: number;
  /** Names of the inputs that were declared twice. */
  duplicates: readonly string[];
  warnings: readonly string[];
  /** Only a profitable test has one. */
  projection?: Projection;
}
