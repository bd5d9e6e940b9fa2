import { unquoted } from '../../mql_tools/source/changes/typed_value';
import type { Input } from '../../mql_tools/source/reading/view';
import { hourList } from '../report/blocked_lists';
import type { Expert } from './expert';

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

/** Whether a trailing stop counts its distances in another unit than points, in which they are suggested. */
const isOtherUnit = ({ name, caption }: Input): boolean =>
  /^Trailing/.test(name) && /\bpips?\b|\$|\bUSD\b|\bATR\b/i.test(caption);

/** Whether blocked hours have another form, such as "22:00-23:30". Code that expects it could not read "3,22". */
const isOtherForm = ({ name, value }: Input): boolean => name === 'BlockedHours' && !hourList(unquoted(value));

/** Why an input cannot take a value; nothing where it can. */
export function refusal({ source, idle }: Expert, name: string, value: string): string | undefined {
  const inputs = source.inputs.filter((input) => input.name === name);
  if (!inputs.length) return 'Parameter not found in source — check parameter name matches exactly';
  const other = inputs.find(({ type }) => !fits(type, value));
  if (other) return `${value} is no value of the type ${other.type}`;
  // Values are suggested in percent only if the input's name says so. An input with "%" in its caption would get money.
  if (!saysPercent(name) && inputs.some(({ caption }) => saysPercent(caption)))
    return 'the source counts it in percent';
  if (inputs.some(isOtherForm)) return 'the source writes its hours in another form';
  if (inputs.some(isOtherUnit)) return 'the source does not count it in points';
  return idle.get(name);
}
