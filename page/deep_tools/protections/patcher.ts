import { RULER } from '../../ea_codegen/comment_box';
import type { Input } from '../../mql_tools/source/reading/view';
import { type Additions, changedSource, markOf, type ValueChange } from '../source/changed_source';
import type { Expert } from '../source/expert';
import { refusal } from '../source/refusal';
import { FIRST, LAST } from './kinds/index';
import { type Pieces, piecesOf } from './pieces';
import { expertOf } from './plan';
import type { PatchedSource } from './plan_item';
import type { Findings, Protection } from './protection';
import { readSuggestions } from './suggestions';

type Switches = Readonly<Record<string, boolean>>;

/** Words of the numbered lines that are no inputs. */
const NO_INPUTS = /^(?:HOW|These|Your)$/;

/** Every declaration takes the values of all lines one after the other, and keeps a mark for each. */
function changeValues(expert: Expert, suggestions: string, switches: Switches) {
  const changes = new Map<Input, ValueChange>();
  const values: PatchedSource['values'] = [];
  const refused = new Map<string, string>();
  for (const { name, value } of readSuggestions(suggestions)) {
    if (NO_INPUTS.test(name) || switches[`param_${name}`] === false) continue;
    const inputs = expert.source.inputs.filter((input) => input.name === name);
    const reason = inputs.length ? refusal(expert, name, value) : undefined;
    if (reason) refused.set(name, reason);
    else
      for (const input of inputs) {
        const before = changes.get(input) ?? { input, value: input.value, mark: '' };
        if (before.value === value) continue;
        changes.set(input, { input, value, mark: markOf('BLUEPRINT', before.value) + before.mark });
        values.push({ name, from: before.value, to: value });
      }
  }
  return { changes: [...changes.values()], values, refused };
}

const titled = ({ title, code }: Chosen): string => `${RULER}\n//| [BLUEPRINT] ${title}\n${RULER}\n${code.trim()}`;

interface Chosen extends Pieces {
  title: string;
}

const additionsOf = (chosen: readonly Chosen[]): Additions => ({
  declarations: chosen.map(({ declarations }) => declarations).filter(Boolean),
  lines: [...chosen.flatMap(({ call }) => call), ...chosen.flatMap(({ insertions }) => insertions)],
  functions: chosen.filter(({ code }) => code).map(titled),
});

/** Puts the chosen changes into a source, whole or not at all. */
export function patch(text: string, found: Findings, suggestions: string, switches: Switches): PatchedSource {
  const expert = expertOf(text);
  const { changes, values, refused } = changeValues(expert, suggestions, switches);
  const notApplied = Array.from(refused, ([title, reason]) => ({ title, reason }));
  const chosen: Chosen[] = [];
  const isChosen = (protection: Protection) =>
    switches[protection.id] === true && protection.offered(expert, found) && !protection.isPresent?.(expert);
  for (const protection of [...FIRST, ...LAST].filter(isChosen)) {
    const { title } = protection.card(found, expert);
    const pieces = piecesOf(protection, expert, found);
    if (typeof pieces === 'string') notApplied.push({ title, reason: pieces });
    else chosen.push({ title, ...pieces });
  }
  return {
    text: changedSource(expert, changes, additionsOf(chosen)),
    values,
    injected: chosen.map(({ title }) => title),
    notApplied,
  };
}
