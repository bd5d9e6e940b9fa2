import { isSameValue } from '../../mql_tools/source/changes/typed_value';
import type { Input, SourceView } from '../../mql_tools/source/reading/view';
import { hoursLike } from '../report/blocked_lists';
import { ownDistance } from '../report/own_distance';
import { markOf } from '../source/changed_source';
import type { Expert } from '../source/expert';
import { ownLimit } from '../source/limits';
import type { PlanItem } from './plan_item';
import type { Findings } from './protection';

/** A value that the Blueprint proposes for an input, as MQL5. */
export interface Suggestion extends Pick<PlanItem, 'category' | 'priority'>, Partial<Pick<PlanItem, 'enabled'>> {
  name: string;
  value: string;
  reason: string;
  /** Why the input is left alone, where the report tells. */
  unfit?: string;
}

/** Limits of other authors, which hold for all their trades. */
const LIMITS = ['MaxHoldMinutes', 'MaxLossPerTrade'];

/**
 * The suggestions in the units and the form that a source uses. Another author's limits become no looser, and his stop,
 * which the Blueprint counts in pips, is only moved nearer.
 */
export function fitToSource(expert: Expert, { report }: Findings, list: readonly Suggestion[]): Suggestion[] {
  return list.flatMap((suggestion) => {
    const { name, value } = suggestion;
    if (name === 'BlockedHours') return { ...suggestion, value: hoursLike(expert.source.input(name)?.value, value) };
    if (LIMITS.includes(name))
      return { ...suggestion, ...ownLimit(expert, name, Number(value), report.settings[name]) };
    if (expert.isOwn || name !== 'SellStopLoss') return suggestion;
    const { value: stop = value, unfit } = ownDistance(report, name, Number(value), false);
    return unfit || Number(stop) < Number(report.settings[name]) ? { ...suggestion, value: stop, unfit } : [];
  });
}

/** The declarations to which a suggestion gives another value. */
export const inputsToChange = ({ inputs }: SourceView, { name, value }: Suggestion): Input[] =>
  inputs.filter((input) => input.name === name && !isSameValue(input.value, value));

/** A declaration as it is, and with its new value. */
export function changedDeclaration(
  { text }: SourceView,
  { declaration, place, value }: Input,
  to: string,
): [string, string] {
  const line = text.slice(declaration.start, declaration.end);
  const start = place.start - declaration.start;
  return [line, line.slice(0, start) + to + line.slice(start + value.length) + markOf('BLUEPRINT', value)];
}
