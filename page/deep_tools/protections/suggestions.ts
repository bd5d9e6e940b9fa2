import { isSameValue } from '../../mql_tools/source/changes/typed_value';
import type { Input, SourceView } from '../../mql_tools/source/reading/view';
import { markOf } from '../source/changed_source';
import type { PlanItem } from './plan_item';

/** A value that the Blueprint proposes for an input, as MQL5. */
export interface Suggestion extends Pick<PlanItem, 'category' | 'priority'> {
  name: string;
  value: string;
  reason: string;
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
