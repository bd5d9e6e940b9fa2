import type { PlanItem } from './protections/plan_item';
import type { Suggestion } from './protections/suggestions';
import type { Profile } from './report/profile';
import type { BlueprintPatch } from './value_patch';

const nothingFound = () => ({
  /** Deep Analysis has finished for the report on display. */
  ran: false,
  blueprint: null as Profile | null,
  /** What the Blueprint page shows, copies and saves: the patched source or, without a source, the text below. */
  blueprintCode: '',
  blueprintOwnText: '',
  blueprintOwnKind: 'changes' as 'changes' | 'template',
  /** The values that the Blueprint proposes for inputs of the trader's source. */
  blueprintSuggestions: [] as Suggestion[],
  blueprintPatchPlan: [] as PlanItem[],
  /** The trader's choice for each item of the plan, by its id. */
  blueprintInjEnabled: {} as Record<string, boolean>,
  blueprintValuePatches: [] as BlueprintPatch[],
  /** Which of the Blueprint's cards are switched on, by their rule key. */
  enabledRules: {} as Record<string, boolean>,
});

/** What Deep Analysis and the Blueprint found. Assigned field by field; the record itself is never replaced. */
export const DA = nothingFound();

export const forgetFindings = (): void => void Object.assign(DA, nothingFound());
