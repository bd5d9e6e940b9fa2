import { test } from 'node:test';
import { sourceForTrials, storyteller } from '../../testing';
import virarModule from '../../testing/virar_stand_in.mqh';

const on = { enabled: true };
const source = sourceForTrials({
  virarModule,
  positionManagement: {
    gridTrading: { ...on, buyGrid: { spacingMethod: 'usd' }, sellGrid: { spacingMethod: 'usd' } },
    hedging: on,
  },
});

/** One dollar moves a lot by half a unit: the levels lie at -14 and -29. The hedge is due at -49. */
const tellBoth = storyteller(source, {
  Entries: 'BUY 05:00',
  ...{ BuyGridTier1Count: 2, BuyGridTier1LotSize: 1, BuyGridTier1TP1: 100, BuyGridTier1SL1: 100 },
  ...{ BuyGridTier1TP1Pct: 100, BuyGridTier2Count: 0, BuyGridTier3Count: 0 },
});
const prices = [0, -13, -14, -29, -49];
const settings = { 'tick-value': 2 };

test('grid levels lie apart by money', () =>
  tellBoth(prices, {}, ['05:02 buy 1 -13 Grid_BUY_T1', '05:03 buy 1 -28 Grid_BUY_T1', '05:04 sell 1 -49 Hedge_2'], {
    settings,
    stops: [0, -113, -128, 1551],
  }));

test('the module scales volumes and distances', () =>
  tellBoth(
    prices,
    { Brain_TestLot: 0.253, Brain_TestSL: 2, BuyHedgeTriggerLoss: 25 },
    ['05:02 buy 0.25 -13 Grid_BUY_T1', '05:03 buy 0.25 -28 Grid_BUY_T1', '05:04 sell 0.06 -49 Hedge_2'],
    { settings, stops: [0, -213, -228, 3151] },
  ));

test('the module refuses them, and is asked once a minute', () =>
  tellBoth(prices, { Brain_TestAllows: 1 }, [], {
    settings,
    journal: { 'Grid BUY tier 1 blocked': 3, 'Hedge SELL for ticket #2 blocked': 1 },
  }));

test('the module is not asked about a level that cannot be sent', async () => {
  const story = (inputs: Record<string, number | boolean>) =>
    tellBoth(prices.slice(0, 4), inputs, [], { settings, journal: { 'Virar: asked for BUY': 1 } });
  await story({ BuyGridTier1LotSize: 0.001 });
  await story({ IsNetting: true });
});

test('a level whose stop the module brings too near is asked about once a minute', () =>
  tellBoth(prices.slice(0, 4), { Brain_TestSL: 0.001 }, [], {
    settings,
    // The entry, then one level on each of two ticks, although the last one reaches both
    journal: { 'Virar: asked for BUY': 3 },
  }));
