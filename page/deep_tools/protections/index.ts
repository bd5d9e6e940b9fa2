import type { PatchedSource, PlanItem } from './plan_item';

/** What the Blueprint proposes for a source, in the order in which it goes in. */
export function planFor(_source: string): PlanItem[] {
  return [];
}

/** The source with what is switched on in `DA`, after its plan was made. */
export function patchSource(source: string): PatchedSource {
  return { text: source, values: [], injected: [], notApplied: [] };
}

export function startProtections(): void {}
