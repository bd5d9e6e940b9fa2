import type { SourceView } from '../reading/view';

/** An edit that does all of its work or, where the source has no place for it, none: then it says why. */
export type Edit = (source: SourceView) => SourceView | string;

/** One proposed change of the source. The log proposals, the Blueprint and the simulator make and read the same record. */
export interface PatchRecord {
  id: string;
  priority: 'critical' | 'high' | 'medium' | 'low';
  /** The plan's title for a group of changes. */
  category: string;
  enabled: boolean;
  /** Estimated change of the net profit; 0 where none is claimed. */
  estimated_delta: number;
  /** That gain is an upper bound: it leaves out what the change would have cost. */
  isAtBest?: boolean;
  /** How much the trades back it, from 0 to 100. */
  confidence: number;
  title: string;
  desc: string;
  /** What it also does, or why to be careful: stands beside its switch. */
  drawback?: string;
  /** For display only. */
  oldCode?: string | null;
  newCode?: string | null;
  /** Leaves a text that already carries the change as it is. Missing on findings. */
  patch?: (text: string) => string;
  /** The same for the plan, which also hears when there was no place: `editing` makes both. */
  edit?: Edit;
  /** The change that this one only completes. */
  completes?: string;
  /** The change without which this one would add what no code uses, such as an input that promises a filter. */
  needs?: string;
  /** The change that brings this gain: totals count it once, and only with that one. */
  countedWith?: string;
  /** What another change saves on the same trades: with both applied, it counts there. */
  overlap?: { with: string; gain: number };
  source?: 'standard' | 'intelligence-log';
  patch_type?: 'value_change' | 'additive' | 'diagnostic_only';
  evidence?: { kind: string; summary: string; stats: Record<string, unknown> };
  /** The input or gate that it targets. */
  param?: string;
  /** A proposal from the logs was merged into this one. */
  _crossLogged?: boolean;
}
