import type { NotApplied } from '../source/changed_source';

/** One change of the trader's own source: a protection that it lacks, or another value of an input. */
export interface PlanItem {
  /** A protection's name, or "param_" and the input's. */
  id: string;
  kind: 'protection' | 'value';
  priority: 'critical' | 'high' | 'medium' | 'low';
  title: string;
  category: string;
  desc: string;
  /** What a protection brings. */
  impact?: string;
  /** How the change goes together with the rest of this source. */
  note?: string;
  /** A side effect, shown as a warning: the change may also stop exits, for example. */
  drawback?: string;
  /** The source already has this protection or value: nothing to switch. */
  isPresent: boolean;
  /** Why this source cannot take the change: then nothing can be switched, and the change is listed as not applied. */
  missing?: string;
  /** The switch's state until the trader uses it. */
  enabled: boolean;
  /** The MQL5 code that the change adds. */
  preview: string;
}

/** The trader's source with the chosen changes. */
export interface PatchedSource {
  /** `patchSource` puts the box that lists the changes above it. */
  text: string;
  values: { name: string; from: string; to: string }[];
  /** The titles of the protections that went in. */
  injected: string[];
  notApplied: NotApplied[];
}
