import { cleanMessage } from '../../../bridge/log_lines';
import type { LogEvent } from './log_event';
import { RULES, type Rule } from './rules';

const oneOf = (rules: readonly Rule[], flags: string): RegExp =>
  new RegExp(rules.map(({ re }) => re.source).join('|'), flags);

const anyCase = ({ re }: Rule): boolean => re.ignoreCase;

/** Most lines of most engines mean nothing to us: two patterns settle these, in place of a walk through all rules. */
const KNOWN = [
  oneOf(
    RULES.filter((rule) => !anyCase(rule)),
    '',
  ),
  oneOf(RULES.filter(anyCase), 'i'),
];

const BEGINNING = 24;
const MAX_REMEMBERED = 10_000;

/** The rule that last fitted a message with this beginning: the next one is likely of the same kind. */
const remembered = new Map<string, Rule>();

export const forgetKinds = (): void => remembered.clear();

function findRule(message: string): Rule | undefined {
  const beginning = message.slice(0, BEGINNING);
  const likely = remembered.get(beginning);
  if (likely?.re.test(message)) return likely;
  if (!KNOWN.some((pattern) => pattern.test(message))) return undefined;
  const rule = RULES.find(({ re }) => re.test(message));
  if (!rule) return undefined;
  // Some beginnings hold a number that never comes again.
  if (remembered.size >= MAX_REMEMBERED) remembered.clear();
  // A copy: the slice would keep the whole log in memory.
  remembered.set(structuredClone(beginning), rule);
  return rule;
}

/** Writes into the event what its message means. False when no rule knows it. */
export function classify(event: LogEvent): boolean {
  const message = cleanMessage(event.msg);
  event.clean = message;
  const rule = findRule(message);
  if (!rule) return false;
  const [, ...captured] = rule.re.exec(message)!;
  event.rule = rule;
  event.cat = rule.cat;
  event.label = rule.label;
  if (rule.detail) event.detail = rule.detail(captured);
  if (rule.nums) event.nums = rule.nums(captured);
  return true;
}
