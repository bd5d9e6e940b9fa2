import { SA } from '../../report_analysis/state';
import { testedReport } from '../../report_analysis/tested_inputs';
import { countChanges, headerBox } from '../protections/header_box';
import { patch } from '../protections/patcher';
import { buildPlan } from '../protections/plan';
import type { PatchedSource, PlanItem } from '../protections/plan_item';
import { DA } from '../state';

/** What the Blueprint proposes for a source, in the order in which it goes in. */
export const planFor = (source: string): PlanItem[] =>
  DA.blueprint ? buildPlan(source, { profile: DA.blueprint, report: testedReport() }, DA.blueprintSuggestions) : [];

/** The source with the changes that are switched on, below a box that lists them. Without any, the source as it is. */
export function patchSource(source: string): PatchedSource {
  if (!DA.blueprint) return { text: source, values: [], injected: [], notApplied: [] };
  const found = { profile: DA.blueprint, report: testedReport() };
  const patched = patch(source, found, DA.blueprintSuggestions, DA.blueprintInjEnabled);
  const text = countChanges(patched) ? headerBox(patched, SA.mqlFileName, new Date()) + patched.text : source;
  return { ...patched, text };
}
