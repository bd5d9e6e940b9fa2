import type { Params } from '../request';

/** What an engine's own page says about a run. */
export interface ImportedInputs {
  params: Params;
  /** How many inputs were read. */
  count: number;
  /** What the user must know about them, shown in red beside the result. */
  notes: string[];
}
