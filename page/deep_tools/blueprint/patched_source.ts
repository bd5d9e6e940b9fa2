import { SA } from '../../report_analysis/state';
import { headerBox } from '../protections/header_box';
import { patch } from '../protections/patcher';
import { buildPlan } from '../protections/plan';
import type { PatchedSource, PlanItem } from '../protections/plan_item';
import { testedReport } from '../report/tested_inputs';
import { DA } from '../state';

/** What the Blueprint proposes for a source, in the order in which it goes in. */
export const planFor = (source: string): PlanItem[] =>
  DA.blueprint ? buildPlan(source, { profile: DA.blueprint, report: testedReport() }, DA.blueprintSuggestions) : [];

/** The source with what is switched on, under the box that lists the changes. */
export function patchSource(source: string): PatchedSource {
  if (!DA.blueprint) return { text: source, values: [], injected: [], notApplied: [] };
  const found = { profile: DA.blueprint, report: testedReport() };
  const patched = patch(source, found, DA.blueprintSuggestions, DA.blueprintInjEnabled);
  return { ...patched, text: headerBox(patched, SA.mqlFileName, new Date()) + patched.text };
}
