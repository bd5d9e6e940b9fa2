/** What a trader may not know about the Expert Advisor that was written from a strategy. */
import { standardRow } from '../ea_codegen/conditions/standard_row';
import { NEW_CONDITION } from '../strategy/conditions/new_condition';
import { bareLevels } from '../strategy/pitfalls/bare_levels';
import { areEndless } from '../strategy/pitfalls/endless_trades';
import { closesAtOnce, isAsBegan, opensBothSides } from '../strategy/pitfalls/rules_at_odds';
import { isUnasked } from '../strategy/pitfalls/unasked_entries';
import { isUnsized } from '../strategy/pitfalls/unsized_trades';
import { tierField, tierRows } from '../strategy/read_rows';
import type { Strategy } from '../strategy/read_strategy';
import type { VirarConfig } from '../strategy/read_virar';
import { type Side, tradedSides } from '../strategy/sides';

/** One sentence. It opens with its subjects, and each of them leads to a place in the forms: a selector. */
export interface Notice {
  subjects: { name: string; place: string }[];
  says: string;
}

/** Asked for each side that is traded. Subjects of which the same can be said share a sentence. */
interface Row {
  /** "exits": BUY exits, SELL exits. */
  of: string;
  when(strategy: Strategy, side: Side): boolean;
  says(strategy: Strategy, side: Side): string;
  leadsTo(side: Side, strategy: Strategy): string;
}

const toNewRow = (kind: 'Entry' | 'Exit') => (side: Side) => `#${side}${kind}Conditions + .row-add button`;
const toEntries = (side: Side) => `#${side}EntryConditions select`;
const toExits = (side: Side) => `#${side}ExitConditions select`;
const asBegan = () => `: ${standardRow(NEW_CONDITION).words}, as the form began.`;

const NOTICES: readonly Row[] = [
  {
    of: 'entries',
    when: isUnasked,
    says: () => ' have no condition, no code and no custom indicator: the EA trades whenever it can.',
    leadsTo: toNewRow('Entry'),
  },
  {
    of: 'trades',
    when: areEndless,
    says: () => ' have no stop, no target and no exit rule: the EA never closes them.',
    leadsTo: toNewRow('Exit'),
  },
  {
    of: 'trades',
    when: isUnsized,
    says: ({ lot }) => ` have no stop, so their risk cannot be sized: each takes ${lot} lots.`,
    leadsTo: (side, { useBuySL, useSellSL }) =>
      side === 'buy' ? `#${useBuySL ? 'buyStopLoss' : 'useBuySL'}` : `#${useSellSL ? 'sellStopLoss' : 'useSellSL'}`,
  },
  {
    of: 'grid levels',
    when: (strategy, side) => bareLevels(strategy, side).positions > 0,
    says: (strategy, side) => {
      const { positions, lots } = bareLevels(strategy, side);
      return ` open without a stop: up to ${positions} positions, ${Number(lots.toFixed(2))} lots a side.`;
    },
    leadsTo: (side, strategy) => `#${tierField(tierRows(side)[bareLevels(strategy, side).first]!, 'SL1').id}`,
  },
  {
    of: 'exits',
    when: closesAtOnce,
    says: () => ' hold whenever the entries do: trades close within minutes.',
    leadsTo: toExits,
  },
  {
    of: 'entries',
    when: opensBothSides,
    says: () => ' ask for the same: both sides open together.',
    leadsTo: toEntries,
  },
  { of: 'entries', when: (strategy, side) => isAsBegan(strategy, side, 'Entry'), says: asBegan, leadsTo: toEntries },
  { of: 'exits', when: (strategy, side) => isAsBegan(strategy, side, 'Exit'), says: asBegan, leadsTo: toExits },
];

/** "stop, target and fixed lots" */
export const listed = new Intl.ListFormat('en-GB');

function virarNotice({ enabled, customerId, apply_sl, apply_tp, apply_lot }: VirarConfig): Notice[] {
  if (!enabled) return [];
  const scaled = listed.format(
    [apply_sl && 'stop', apply_tp && 'target', apply_lot && 'fixed lots'].filter((part) => part !== false),
  );
  return [
    {
      subjects: [{ name: 'Virar Intelligence', place: '#sw-brainv4' }],
      says: customerId
        ? ` is on: it ${scaled && `scales ${scaled}, and `}sends every closed trade of the account with your customer id.`
        : ' is on, but you are signed out: this EA gets no view from it. Sign in, then generate it again.',
    },
  ];
}

export function noticesOf(strategy: Strategy): Notice[] {
  const sentences = new Map<string, Notice['subjects']>();
  for (const { of, when, says, leadsTo } of NOTICES)
    for (const side of tradedSides(strategy.dir)) {
      if (!when(strategy, side)) continue;
      const sentence = says(strategy, side);
      const subject = {
        name: `${side.toUpperCase()} ${of}`,
        // Only the page that draws it can tell where a row stands.
        get place() {
          return leadsTo(side, strategy);
        },
      };
      sentences.set(sentence, [...(sentences.get(sentence) ?? []), subject]);
    }
  return [...Array.from(sentences, ([says, subjects]) => ({ subjects, says })), ...virarNotice(strategy.virar)];
}
