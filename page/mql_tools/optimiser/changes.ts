import { sum } from '../../base/format';
import type { Edit, PatchRecord } from '../source/changes/patch_record';
import { noInput } from '../source/findings/reasons';
import { SourceView } from '../source/reading/view';
import { viewOf } from '../source/reading/view_of';
import { OPT } from '../state';
import { findLostLines } from './lost_lines';

/** The two fields through which a record carries its edit: `patch` for whoever has a text, `edit` for the plan. */
export const editing = (edit: Edit): Required<Pick<PatchRecord, 'edit' | 'patch'>> => ({
  edit,
  patch(text) {
    const edited = edit(new SourceView(text));
    return typeof edited === 'string' ? text : edited.text;
  },
});

/** Gives an input another value, written as MQL5. */
export const setting =
  (name: string, value: string): Edit =>
  (source) => {
    const inputs = source.inputs.filter((input) => input.name === name);
    return inputs.length ? source.setValues(inputs.map((input) => [input, value])) : noInput(name);
  };

/** Of `isAtBest`: the trades do not tell how far winners had gone the wrong way. */
export const AT_BEST = 'The gain of a new stop is an upper bound: winners that it would have closed are not counted.';

export const isSwitchable = ({ patch_type }: PatchRecord): boolean => patch_type !== 'diagnostic_only';

/** Whether they make another Expert Advisor: a new version number alone does not. */
export const optimises = (changes: readonly PatchRecord[]): boolean => changes.some(({ id }) => id !== 'version');

export interface Skipped {
  change: PatchRecord;
  reason: string;
}

/** What the switches of the plan make of a source. Everything that the page says of it follows from here. */
export interface Patched {
  text: string;
  /** Those that changed it, with what completes them, in plan order. */
  applied: readonly PatchRecord[];
  /** Switched on, but the source has no place for them, or they failed. */
  skipped: readonly Skipped[];
  /** The estimated gain of what was applied. */
  gain: number;
}

/** Without the remark in brackets at its end, such as the gain, which stands elsewhere. */
export const shortTitle = ({ title }: PatchRecord): string => title.replace(/\s+\[[^\]]*\]$/, '');

/** What is switched on and yet missing in the source, each reason once. */
export function tellSkipped(skipped: readonly Skipped[]): string[] {
  return [...new Set(skipped.map(({ reason }) => reason))].map((reason) => {
    const titles = skipped.filter((other) => other.reason === reason).map(({ change }) => shortTitle(change));
    return `Not applied: ${titles.join(', ')} — ${reason}`;
  });
}

/** By the changes that bring them. A gain counts once, and only with that change: others may propose it too. */
export function gainsOf(applied: readonly PatchRecord[]): ReadonlyMap<string, number> {
  const gains = new Map(applied.map(({ id }) => [id, 0]));
  for (const { id, countedWith = id, estimated_delta: gain } of applied)
    if (gain > (gains.get(countedWith) ?? gain)) gains.set(countedWith, gain);
  for (const { id, overlap } of applied)
    if (overlap && gains.has(overlap.with)) gains.set(id, gains.get(id)! - overlap.gain);
  return gains;
}

/** Of a record that has only a text. Without one of its inputs the source would no longer compile. */
const editOf =
  (patch: (text: string) => string): Edit =>
  (source) => {
    const patched = new SourceView(patch(source.text));
    const lost = source.inputs.find(({ name }) => !patched.input(name));
    if (lost) throw new Error(`the input ${lost.name} would be gone`);
    return patched;
  };

function apply(text: string, changes: readonly PatchRecord[]): Patched {
  let source = viewOf(text);
  const applied: PatchRecord[] = [];
  const skipped: Skipped[] = [];
  for (const change of changes) {
    const { patch, edit = patch && editOf(patch) } = change;
    if (!change.enabled || !edit || !isSwitchable(change)) continue;
    const missing = changes.find(({ id, enabled }) => id === change.needs && !enabled);
    if (missing) {
      skipped.push({ change, reason: `it does nothing without "${shortTitle(missing)}"` });
      continue;
    }
    try {
      const edited = edit(source);
      if (typeof edited === 'string') skipped.push({ change, reason: edited });
      else if (edited.text !== source.text || applied.some(({ id }) => id === change.completes)) {
        source = edited;
        applied.push(change);
      }
    } catch (error) {
      console.warn(`[optimiser] ${change.id} failed:`, error);
      skipped.push({ change, reason: `it failed: ${(error as Error).message}` });
    }
  }
  const [lost] = findLostLines(text, source.text);
  if (lost) console.warn('[optimiser] a line of the source is gone:', lost);
  return { text: source.text, applied, skipped, gain: sum([...gainsOf(applied).values()]) };
}

let last: { text: string; changes: readonly PatchRecord[]; switches: string; patched: Patched } | undefined;

/** Worked out once for each text, plan and set of switches, whoever asks. */
export function patched(text = OPT.originalCode, changes: readonly PatchRecord[] = OPT.changes): Patched {
  const switches = changes.map(({ enabled }) => Number(enabled)).join('');
  if (last?.text !== text || last.changes !== changes || last.switches !== switches)
    last = { text, changes, switches, patched: apply(text, changes) };
  return last.patched;
}
