/*
 * Turns the user's switches into a changed source text, with a record of what went in and what did
 * not. Input values and protections are collected separately, and `changedSource` then applies
 * both in one pass. The value side and `piecesOf` each hand back a reason when something cannot go
 * in, and these reasons end up together in `notApplied`.
 */
import { RULER } from '../../ea_codegen/comment_box';
import { type Additions, changedSource, markOf, type NotApplied, type ValueChange } from '../source/changed_source';
import type { Expert } from '../source/expert';
import { refusal } from '../source/refusal';
import { FIRST, LAST } from './kinds/index';
import { type Pieces, piecesOf } from './pieces';
import { expertOf } from './plan';
import type { PatchedSource } from './plan_item';
import type { Findings, Protection } from './protection';
import { fitToSource, inputsToChange, type Suggestion } from './suggestions';

type Switches = Readonly<Record<string, boolean>>;

/** The suggested values for inputs that the source has, without those that are switched off. */
function changeValues(expert: Expert, suggestions: readonly Suggestion[], switches: Switches) {
  const changes: ValueChange[] = [];
  const values: PatchedSource['values'] = [];
  const refused: NotApplied[] = [];
  for (const suggestion of suggestions) {
    const { name, value, unfit } = suggestion;
    const inputs = inputsToChange(expert.source, suggestion);
    // A value without a switch counts as on: `{}` lets it through and only an explicit `false`
    // drops it, without a reason. Protections work the other way round and need an explicit
    // `true`.
    if (!inputs.length || switches[`param_${name}`] === false) continue;
    const reason = unfit ?? refusal(expert, name, value);
    if (reason) refused.push({ title: name, reason });
    else {
      // One suggestion can match several inputs. Each gets its own change and a mark with its own
      // old value, while `values` below reports only the first one's.
      changes.push(...inputs.map((input) => ({ input, value, mark: markOf('BLUEPRINT', input.value) })));
      values.push({ name, from: inputs[0]!.value, to: value });
    }
  }
  return { changes, values, refused };
}

const titled = ({ title, code }: Chosen): string => `${RULER}\n//| [BLUEPRINT] ${title}\n${RULER}\n${code.trim()}`;

interface Chosen extends Pieces {
  title: string;
}

/**
 * Calls of all protections are listed ahead of all insertions, guards included, because no guard
 * may keep a call from running.
 */
const additionsOf = (chosen: readonly Chosen[]): Additions => ({
  declarations: chosen.map(({ declarations }) => declarations).filter(Boolean),
  lines: [...chosen.flatMap(({ call }) => call), ...chosen.flatMap(({ insertions }) => insertions)],
  functions: chosen.filter(({ code }) => code).map(titled),
});

/** Puts the chosen changes into a source, each of them whole or not at all. */
export function patch(
  text: string,
  found: Findings,
  suggestions: readonly Suggestion[],
  switches: Switches,
): PatchedSource {
  const expert = expertOf(text);
  const { changes, values, refused } = changeValues(expert, fitToSource(expert, found, suggestions), switches);
  const notApplied = [...refused];
  const chosen: Chosen[] = [];
  const isChosen = (protection: Protection) =>
    switches[protection.id] === true && protection.offered(expert, found) && !protection.isPresent?.(expert);
  for (const protection of [...FIRST, ...LAST].filter(isChosen)) {
    const { title } = protection.card(found, expert);
    const pieces = piecesOf(protection, expert, found);
    // A string from `piecesOf` is the reason for leaving the protection out, so none of its parts
    // are added.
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
