import type { Input, SourceView } from '../../mql_tools/source/reading/view';
import { markOf } from '../source/changed_source';
import type { PlanItem } from './plan_item';

/** A value that the suggested changes give to an input, as MQL5. */
export interface Suggestion {
  name: string;
  value: string;
  /** From the heading and the reason above its line. */
  category: string;
  priority: PlanItem['priority'];
  reason: string;
  /** Read from the numbered list at the end, which repeats most of them. */
  isRepeated: boolean;
}

const HEADING = /\/\/\s*\[(HIGH PRIORITY|MEDIUM|HIGH)\]\s*([^:]*):/;
const REASON = /^\/\/\s*Reason:\s*(.{1,200})/;
const ASSIGNMENT = /^\s*([A-Za-z_]\w*)\s*=\s*([^\s;/]+)/;
const NUMBERED = /^\s*\/\/\s*\d+\.\s*([A-Za-z_]\w*)\s*:.*?→\s*([^\s;/]+)/;

/** Reads the text of suggested changes, which the trader reads too. */
export function readSuggestions(text: string): Suggestion[] {
  const found: Suggestion[] = [];
  let [category, priority, reason]: [string, PlanItem['priority'], string] = ['Parameter Optimisation', 'high', ''];
  for (const line of text.split(/[\r\n]+/)) {
    const heading = HEADING.exec(line);
    const assigned = ASSIGNMENT.exec(line);
    const listed = assigned ?? NUMBERED.exec(line);
    if (heading) [category, priority, reason] = [heading[2]!.trim(), heading[1] === 'MEDIUM' ? 'medium' : 'high', ''];
    reason = REASON.exec(line)?.[1] ?? reason;
    if (!listed) continue;
    found.push({ name: listed[1]!, value: listed[2]!, category, priority, reason, isRepeated: !assigned });
    if (assigned) reason = '';
  }
  return found;
}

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
