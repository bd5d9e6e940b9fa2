import type { Input, SourceView } from '../../mql_tools/source/view';
import { markOf } from '../changed_source';
import type { Expert } from './expert';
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

const WHOLE = /^u?(?:char|short|int|long)$/;
const NUMBER = /^[-+]?(?:\d+\.?\d*|\.\d+)$/;

/** Whether a value, written as MQL5, is one of this type. A number in an enumeration would mean anything. */
function fits(type: string, value: string): boolean {
  if (type === 'string') return /^"(?:[^"\\]|\\.)*"$/.test(value);
  if (type === 'bool') return value === 'true' || value === 'false';
  if (WHOLE.test(type)) return NUMBER.test(value) && Number.isInteger(Number(value));
  return /^(?:double|float)$/.test(type) && NUMBER.test(value);
}

/** Whether a name or caption says that a number is a percentage. */
export const saysPercent = (text: string): boolean => /%|per\s?cent|perc\b|pct/i.test(text);

/** The distances of a trailing stop are suggested in points. */
const isOtherUnit = ({ name, caption }: Input): boolean =>
  /^Trailing/.test(name) && /\bpips?\b|\$|\bUSD\b|\bATR\b/i.test(caption);

/** Why an input cannot take a value; nothing where it can. */
export function refusal({ source, idle }: Expert, name: string, value: string): string | undefined {
  const inputs = source.inputs.filter((input) => input.name === name);
  if (!inputs.length) return 'Parameter not found in source — check parameter name matches exactly';
  const other = inputs.find(({ type }) => !fits(type, value));
  if (other) return `${value} is no value of the type ${other.type}`;
  // What counts in percent says so in its name, or the value was meant as an amount.
  if (!saysPercent(name) && inputs.some(({ caption }) => saysPercent(caption)))
    return 'the source counts it in percent';
  if (inputs.some(isOtherUnit)) return 'the source does not count it in points';
  return idle.get(name);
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
