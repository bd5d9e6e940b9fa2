import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sourceForTrials, tell } from '../testing';
import virarModule from '../testing/virar_stand_in.mqh';

const on = { enabled: true };
const source = sourceForTrials({
  virarModule,
  positionManagement: {
    gridTrading: { ...on, buyGrid: { spacingMethod: 'usd' }, sellGrid: { spacingMethod: 'usd' } },
    hedging: on,
  },
});

/** One dollar moves a lot by half a unit: the levels lie at -14 and -29. The hedge is due at -49. */
const story = {
  prices: [0, -13, -14, -29, -49],
  settings: { 'tick-value': 2 },
  inputs: {
    Entries: 'BUY 05:00',
    ...{ BuyGridTier1Count: 2, BuyGridTier1LotSize: 1, BuyGridTier1TP1: 100, BuyGridTier1SL1: 100 },
    ...{ BuyGridTier1TP1Pct: 100, BuyGridTier2Count: 0, BuyGridTier3Count: 0 },
  },
};

const answers: [string, Record<string, number>, deals: string[], stops: number[], refusals: string[]][] = [
  [
    'grid levels lie apart by money',
    {},
    ['05:02 buy 1 -13 Grid_BUY_T1', '05:03 buy 1 -28 Grid_BUY_T1', '05:04 sell 1 -49 Hedge_2'],
    [0, -113, -128, 1551],
    [],
  ],
  [
    'the module scales volumes and distances',
    { Brain_TestLot: 0.253, Brain_TestSL: 2 },
    ['05:02 buy 0.25 -13 Grid_BUY_T1', '05:03 buy 0.25 -28 Grid_BUY_T1'],
    [0, -213, -228],
    [],
  ],
  [
    'the module refuses them, and is asked once a minute',
    { Brain_TestAllows: 1 },
    [],
    [0],
    ['Grid BUY tier 1', 'Grid BUY tier 1', 'Hedge SELL for ticket #2', 'Grid BUY tier 1'],
  ],
];
for (const [name, inputs, deals, stops, refusals] of answers)
  test(name, async () => {
    for (const side of ['BUY', 'SELL'] as const) {
      const told = await tell(source, side, 'gold', { ...story, inputs: { ...story.inputs, ...inputs } });
      const refused = told.journal.flatMap((line) => /^BRAIN v4.0: (.*) blocked by/.exec(line)?.[1] ?? []);
      assert.deepEqual([told.deals.slice(1), told.stops, refused], [deals, stops, refusals], side);
    }
  });
