// The Lab trades as the Expert Advisor does: both run the same form over the same prices.
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { formWith } from '../../page/ea_codegen/testing';
import { customConfig } from '../../page/strategy_lab/inputs/custom_config';
import { CONDITION_FORMS } from './conditions';
import { CHEAP_FORMS, FORMS, WEEKEND_FORMS } from './forms';
import { livelyMarket, market, withWeekend } from './market';
import { type ClosedTrade, expertTrades, labTrades } from './trades';

/** Of jumps and changing spreads the Lab's minutes tell enough where no grid or hedge opens within them. */
const ROUGH = ['stops and targets, sized by risk', 'exit rules', 'trailing stop', 'drawdown from the balance'];

const COMPARED = [
  { forms: FORMS, prices: market() },
  {
    forms: Object.fromEntries(ROUGH.map((name) => [`${name}, on rough prices`, FORMS[name]!])),
    prices: market({ isRough: true }),
  },
  { forms: CHEAP_FORMS, prices: market({ price: 80 }) },
  { forms: WEEKEND_FORMS, prices: withWeekend(market()) },
  {
    forms: { 'friday close before an open Saturday': WEEKEND_FORMS['friday close at 22:00']! },
    prices: withWeekend(market(), 4),
  },
  { forms: CONDITION_FORMS, prices: livelyMarket() },
].flatMap(({ forms, prices }) => Object.entries(forms).map(([name, changes]) => ({ name, changes, prices })));

/** What the Expert Advisor does inside a minute the Lab does at its end. */
const isSame = (a: ClosedTrade, b: ClosedTrade): boolean =>
  a.side === b.side &&
  a.by === b.by &&
  (['lots', 'entry', 'exit'] as const).every((figure) => Math.abs(a[figure] - b[figure]) < 1e-6) &&
  (['opened', 'closed'] as const).every((minute) => [0, 1].includes(a[minute] - b[minute]));

const told = ({ side, lots, entry, exit, opened, closed, by }: ClosedTrade): string => {
  const [from, to] = [opened, closed].map((minute) => new Date(minute * 60_000).toISOString().slice(5, 16));
  return `${side} ${lots} from ${entry.toFixed(2)} at ${from} to ${exit.toFixed(2)} at ${to} by ${by}`;
};

describe('the Lab trades as the Expert Advisor does', { concurrency: 3 }, () => {
  for (const { name, changes, prices } of COMPARED)
    test(name, async () => {
      const form = formWith(...changes);
      const expected = await expertTrades(form, prices);
      const others = await labTrades(customConfig(form), prices);
      const missing = expected.filter((trade) => {
        const place = others.findIndex((other) => isSame(other, trade));
        if (place >= 0) others.splice(place, 1);
        return place < 0;
      });
      assert.deepEqual({ missing: missing.map(told), added: others.map(told) }, { missing: [], added: [] });
      const sides = form.dir === 'BOTH' ? ['BUY', 'SELL'] : [form.dir];
      for (const side of sides) assert.ok(expected.filter((trade) => trade.side === side).length > 5, `${side} trades`);
    });
});
