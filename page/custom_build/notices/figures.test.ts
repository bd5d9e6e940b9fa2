/** The figures that notices name are those at which the Expert Advisor begins to trade, or what it then loses. */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Bar } from '../../../tools/mql5_check';
import { conditionRow, formWith, GOLD, type Market, runTrial, sourceForTrials } from '../../ea_codegen/testing';
import { hedgeCost, outgrownTrigger } from '../../strategy/pitfalls/hedge_cost';
import { smallestAccount } from '../../strategy/pitfalls/smallest_account';

const alwaysTrue = [conditionRow({ indicator: 'RSI', component: 'Value', compareValue: '-1' })];
const strategy = {
  buyEntryConditions: alwaysTrue,
  sellEntryConditions: alwaysTrue,
  positionManagement: { hedging: { enabled: true } },
};
const source = sourceForTrials(strategy);

/** `worth` is that of the symbol's second currency in dollars, in which the account is kept. */
const MARKETS: [on: Market, unit: number, worth: number][] = [
  [{ ...GOLD, spread: 1 }, 0.01, 1],
  [{ symbol: 'EURUSD', price: 1.1, spread: 1, digits: 5 }, 0.0001, 1],
  [{ symbol: 'USDJPY', price: 150, spread: 1, digits: 3 }, 0.01, 1 / 150],
];
for (const [on, unit, worth] of MARKETS)
  test(on.symbol, async () => {
    const formOf = (stop: number, risk: number, lot = '1') =>
      formWith(strategy, { symbol: on.symbol, buySL: String(stop), riskPerTradePct: risk, lot });
    /** A BUY that falls almost to its stop, and then rises beyond that of its hedge. */
    const dealsOf = async ({ buySL, riskPerTradePct, lot }: ReturnType<typeof formOf>, deposit: number) => {
      const turn = 5 - Number(buySL);
      const at = (units: number) => on.price + units * unit;
      const bar = (from: number, to: number): Bar => [at(from), at(Math.max(from, to)), at(Math.min(from, to)), at(to)];
      const events = await runTrial(source, {
        on,
        bars: [bar(0, 0), bar(0, turn), bar(turn, turn), bar(turn, 1700)],
        inputs: { Entries: 'BUY 05:00', BuyStopLoss: buySL, RiskPerTradePct: riskPerTradePct, LotSize: lot },
        settings: { deposit, leverage: 5000 },
      });
      const deals = events.filter(({ event }) => event === 'deal');
      const hedge = deals.find(({ comment }) => String(comment).startsWith('Hedge_'));
      const end = deals.find(({ position, entry }) => position === hedge?.position && entry !== 'in');
      return { count: deals.length, isHedged: hedge !== undefined, lost: -Number(end?.profit ?? 0) };
    };
    // On the way to the hedge's stop a dollar gets a tenth more yen.
    const isNear = (value: number, expected: number) =>
      assert.ok(Math.abs(value / expected - 1) < 0.13, `${value}, not about ${expected}`);

    const wide = formOf(1600, 1);
    const smallest = smallestAccount(wide, 'buy')!.amount * worth;
    assert.equal((await dealsOf(wide, 0.98 * smallest)).count, 0);
    assert.ok((await dealsOf(wide, 1.02 * smallest)).count > 0);

    const near = formOf(100, 2);
    const { balance } = outgrownTrigger(near, 'sell')!;
    assert.equal((await dealsOf(near, 0.95 * balance)).isHedged, false);
    const deposit = 4 * balance;
    isNear((100 * (await dealsOf(near, deposit)).lost) / deposit, hedgeCost(near, 'sell')!.amount);

    const fixed = formOf(400, 0);
    isNear((await dealsOf(fixed, 1e6)).lost, hedgeCost(fixed, 'sell')!.amount * worth);
  });
