import { adaptLogChangesToBlueprint, dedupBlueprintPatches } from '../../mql_tools/optimiser/from_logs/blueprint';
import { OPT } from '../../mql_tools/optimiser/state';
import { SA } from '../../report_analysis/state';
import { DA } from '../state';
import { profileOf } from './profile';
import { shapeOf } from './shape';
import { profileChanges, suggestedChanges } from './suggested_text';
import { suggestionsFor } from './suggestions';

/** What the Blueprint's rules and the decision logs propose, one change for each input. */
function allSuggestions(shape = shapeOf(SA.trades, SA.settings)) {
  const own = suggestionsFor(SA, shape);
  try {
    return dedupBlueprintPatches(own, adaptLogChangesToBlueprint(OPT.changes));
  } catch (error) {
    console.warn('[blueprint] the proposals of the logs were left out', error);
    return own;
  }
}

/** Works out what to suggest for the report on display. */
export function buildBlueprint(): void {
  const shape = shapeOf(SA.trades, SA.settings);
  DA.blueprint = profileOf(SA);
  DA.blueprintValuePatches = shape.isComplex ? allSuggestions(shape) : [];
  DA.blueprintPatchText = shape.isComplex
    ? suggestedChanges(SA, DA.blueprintValuePatches)
    : profileChanges(DA.blueprint);
}
