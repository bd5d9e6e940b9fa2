/*
 * Builds the list of proposed changes for a source, with a preview, a note and a starting switch
 * position for each. `expertOf` reads the text once and shares the result with the patcher.
 * `buildPlan` then filters protections and values and turns each into a `PlanItem`, asking
 * `piecesOf` or `refusal` for the reason why it cannot go in. Nothing is changed here: the patcher
 * works from the same ids later.
 */
import { trailFunction } from '../../mql_tools/optimiser/edits/trailing_stop';
import { isSameValue } from '../../mql_tools/source/changes/typed_value';
import { drawbackOf, drawbackOfSingleExits, inReport } from '../../mql_tools/source/findings/guards';
import { viewOf } from '../../mql_tools/source/reading/view_of';
import { type Expert, readExpert } from '../source/expert';
import { withoutHeaderBoxes } from '../source/header_boxes';
import { refusal } from '../source/refusal';
import { FIRST, LAST } from './kinds/index';
import { codeIn, declarationsOf, linesOf, piecesOf } from './pieces';
import type { PlanItem } from './plan_item';
import type { Findings, Protection } from './protection';
import { changedDeclaration, fitToSource, inputsToChange, type Suggestion } from './suggestions';

/**
 * Holds one text only: reading a different one replaces it, and the same text gets back the same
 * `Expert` object, so callers share it.
 */
let last: { text: string; expert: Expert } | undefined;

/** What a source is like, worked out once for each text. */
export function expertOf(text: string): Expert {
  if (last?.text !== text) {
    const source = viewOf(withoutHeaderBoxes(text));
    // Passed as a function because the code of the protections depends on the symbol and magic
    // number, which are known only once `readExpert` has begun reading. Blank pieces are dropped.
    const added = (expert: Parameters<typeof codeIn>[1]) =>
      [
        ...[...FIRST, ...LAST].map((protection) => codeIn(protection, expert)),
        trailFunction(source, expert.magic ?? ''),
      ]
        .map((code) => code.trim())
        .filter(Boolean);
    last = { text, expert: readExpert(source, added) };
  }
  return last.expert;
}

const orderOf = ({ guards }: Expert): string | undefined =>
  guards.above.length ? `Injected after ${guards.above.join(', ')} — preserving management call order` : undefined;

/** The drawback of a protection in this source, if there is one. The protection then starts switched off. */
function drawbackIn(
  expert: Expert,
  { profile, report }: Findings,
  { guard, exitsSingly, gatesOrders }: Protection,
): string | undefined {
  // Grids of this application have fixed lots for each level.
  const growth = expert.isOwn ? undefined : profile.growth;
  // The order of the cases matters: a protection that exits singly is judged by that alone, even
  // if it also gates orders. One that gates orders counts stopped exits only when they are
  // `'hidden'`. The rest have a drawback only if they add a guard.
  const guards = inReport(expert.guards, report);
  if (exitsSingly) return drawbackOfSingleExits(guards, growth);
  if (gatesOrders) return drawbackOf({ stopsExits: guards.stopsExits === 'hidden' ? 'hidden' : undefined }, growth);
  return guard && drawbackOf(guards, growth);
}

function protectionItem(protection: Protection, expert: Expert, found: Findings): PlanItem {
  const { enabled = true, note, ...card } = protection.card(found, expert);
  const isPresent = protection.isPresent?.(expert) ?? false;
  // A protection that is already present skips `piecesOf`, which could report its own names as
  // taken. The empty string stands for no reason, so `missing` stays undefined.
  const pieces = isPresent ? '' : piecesOf(protection, expert, found);
  const { guard, call } = linesOf(protection, found);
  const drawback = isPresent ? undefined : drawbackIn(expert, found, protection);
  return {
    id: protection.id,
    kind: 'protection',
    priority: protection.priority,
    category: protection.category,
    ...card,
    note: isPresent ? protection.presentNote?.(expert, found) : (note ?? (guard && orderOf(expert))),
    drawback,
    isPresent,
    missing: typeof pieces === 'string' && pieces ? pieces : undefined,
    enabled: enabled && !isPresent && !drawback,
    preview: [declarationsOf(protection, found), codeIn(protection, expert), guard, call].filter(Boolean).join('\n\n'),
  };
}

const settingOf = ({ report }: Findings, name: string): string => String(report.settings[name] ?? '');

/** Whether the plan lists a suggestion: its value differs from the tested one, or from the one in the source. */
const isListed =
  ({ source }: Expert, found: Findings) =>
  (suggestion: Suggestion): boolean => {
    const tested = settingOf(found, suggestion.name);
    // With 20 tested and 20 suggested, the item is still listed if the source has an input to
    // change. A setting absent from the report reads as `''` and leaves the decision to the source
    // alone.
    return (tested !== '' && !isSameValue(tested, suggestion.value)) || inputsToChange(source, suggestion).length > 0;
  };

function valueItem(expert: Expert, found: Findings, suggestion: Suggestion): PlanItem {
  const { name, value, category, priority, reason, unfit, enabled = true } = suggestion;
  const { source } = expert;
  const input = source.input(name);
  const tested = settingOf(found, name);
  // The tested value is shown if it differs from the suggestion, otherwise the source's. Tested
  // 50, source 40 and suggested 30 give `50 → 30`; tested 30 gives `40 → 30`.
  const present = tested && !isSameValue(tested, value) ? tested : (input?.value ?? tested);
  const [before, after] = input ? changedDeclaration(source, input, value) : [];
  // The id must stay `param_` plus the name, since `changeValues` looks up its switch by that key.
  // Without a matching input the item starts switched off and its preview is a single comment
  // line.
  return {
    id: `param_${name}`,
    kind: 'value',
    priority,
    category,
    title: `${name}: ${present} → ${value}`,
    desc: reason,
    isPresent: input !== undefined && !inputsToChange(source, suggestion).length,
    missing: unfit ?? refusal(expert, name, value),
    enabled: enabled && input !== undefined,
    preview: after
      ? `// BEFORE:\n${before}\n\n// AFTER:\n${after}`
      : `// ${name} = ${value};  // [BLUEPRINT: was ${present}]`,
  };
}

/** What the Blueprint proposes for a source, in the order in which it goes in. */
export function buildPlan(text: string, found: Findings, suggestions: readonly Suggestion[]): PlanItem[] {
  const expert = expertOf(text);
  const protections = (list: readonly Protection[]) =>
    list
      .filter((protection) => protection.offered(expert, found))
      .map((protection) => protectionItem(protection, expert, found));
  // Suggestions are fitted before filtering, so the list compares the same fitted values that
  // `patch` will write.
  const values = fitToSource(expert, found, suggestions)
    .filter(isListed(expert, found))
    .map((change) => valueItem(expert, found, change));
  return [...protections(FIRST), ...values, ...protections(LAST)];
}
