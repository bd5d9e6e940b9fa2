import assert from 'node:assert/strict';
import { test } from 'node:test';
import { conditionRow, EVERYWHERE, type MarketName, sourceForTrials, type Told, tell } from '../testing';

const on = { enabled: true };
const methods = { fixedProfit: true, profitPercentage: true, originalClose: true, indicatorReversal: true };
const alwaysTrue = [conditionRow({ indicator: 'RSI', component: 'Value', compareValue: '-1' })];
const source = sourceForTrials({
  buyEntryConditions: alwaysTrue,
  sellEntryConditions: alwaysTrue,
  positionManagement: {
    gridTrading: on,
    hedging: on,
    buyHedgeExit: { ...on, methods },
    sellHedgeExit: { ...on, methods },
  },
});

/** A BUY of one lot, opened at 1: it has lost 100 dollars at -99. No exit method but the closed trade applies. */
const TRADE = {
  Entries: 'BUY 05:00',
  BuyGridTier1Count: 0,
  BuyGridTier2Count: 0,
  BuyGridTier3Count: 0,
  SellHedgeExitProfit: 1e6,
  SellHedgeExitProfitPercent: 1e6,
  SellHedgeExitMinProfit: 1e6,
};

type Inputs = Record<string, string | number | boolean>;
interface Options {
  markets?: MarketName[];
  also?(told: Told): void;
}
/** All stories are of BUY trades; those of SELL trades have to end alike. */
async function tellBoth(prices: number[], inputs: Inputs, deals: string[], options: Options = {}) {
  for (const market of options.markets ?? ['gold'])
    for (const side of ['BUY', 'SELL'] as const) {
      const told = await tell(source, side, market, { prices, inputs: { ...TRADE, ...inputs } });
      assert.deepEqual(told.deals.slice(1), deals, `${side} on ${market}, ${JSON.stringify(inputs)}`);
      options.also?.(told);
    }
}
const times = (journal: string[], line: string): number => journal.filter((text) => text.includes(line)).length;

/** With the cap of the form, a higher one, and none while new positions are listed late. */
const CAPS: Inputs[] = [{}, { MaxHedgeTrades: 3 }, { MaxHedgeTrades: 0, ListedAfter: 90 }];

test('a trade that has lost enough gets one hedge, whatever the cap', async () => {
  for (const inputs of CAPS)
    await tellBoth([0, -98, -99, -100, -150, -150, -160], inputs, ['05:02 sell 1 -99 Hedge_2'], {
      markets: EVERYWHERE,
      also: ({ stops, journal }) => {
        assert.deepEqual(stops, [0, 1501]);
        assert.equal(times(journal, 'Maximum hedge trades reached (1/1)'), 'MaxHedgeTrades' in inputs ? 0 : 1);
      },
    });
});

test('a losing side gets one hedge for all its trades, whatever the cap', async () => {
  const flat = Array(11).fill(0);
  const inputs = { Entries: 'SELL 05:00,BUY 05:05,BUY 05:10', BuyHedgeLossMode: 'cumulative', HedgeLotPercent: 75 };
  for (const more of CAPS)
    await tellBoth(
      [...flat, -48, -49, -50, -200, -300],
      { ...inputs, ...more },
      ['05:05 buy 1 1 0:0:0 TEST', '05:10 buy 1 1 0:0:0 TEST', '05:12 sell 1.5 -49 Hedge_Cumulative_BUY'],
      { markets: EVERYWHERE, also: ({ stops }) => assert.deepEqual(stops, [0, 0, 0, 1551]) },
    );
});

test('a trade whose hedge has closed, and the next trade, are hedged again', async () => {
  await tellBoth([0, -99, -124, -125], { SellHedgeExitProfit: 25 }, [
    '05:01 sell 1 -99 Hedge_2',
    '05:03 buy 1 -124 ',
    '05:03 sell 1 -125 Hedge_2',
  ]);
  await tellBoth([0, -99, -150, -150, -150, -150, -249], { Entries: 'BUY 05:00,BUY 05:05', BuyStopLoss: 151 }, [
    '05:01 sell 1 -99 Hedge_2',
    '05:02 sell 1 -150 [sl]',
    '05:02 buy 1 -149 ',
    '05:05 buy 1 -149 0:0:0 TEST',
    '05:06 sell 1 -249 Hedge_6',
  ]);
});

test("another trade's hedge does not count, though its ticket begins alike", () =>
  tellBoth([0, -99], { HasStranger: true, StrangerComment: 'Hedge_35' }, [
    '05:00 buy 1 1 0:0:0 TEST',
    '05:01 sell 1 -99 Hedge_3',
  ]));

const triggers: [string, Inputs, string[]][] = [
  ['indicators', { HedgingMethod: 'indicators' }, ['05:02 sell 1 -49 Hedge_2']],
  ['both', { HedgingMethod: 'both' }, ['05:02 sell 1 -49 Hedge_2']],
  ['a trigger of 0 is none', { BuyHedgeTriggerLoss: 0 }, []],
  ['switched off', { EnableHedging: false }, []],
];
test('what triggers a hedge', async () => {
  for (const [, inputs, deals] of triggers) await tellBoth([0, -48, -49, -200], inputs, deals);
});

test('grid positions are hedged only when the form says so', async () => {
  const grid = { BuyGridTier1Count: 1, BuyGridTier1LotSize: 1, MaxHedgeTrades: 0 };
  const opened = ['05:01 buy 1 -28 Grid_BUY_T1', '05:02 sell 1 -128 Hedge_2'];
  await tellBoth([0, -29, -128], grid, opened);
  await tellBoth([0, -29, -128], { ...grid, HedgeIncludeGrid: true }, [
    '05:01 buy 1 -28 Grid_BUY_T1',
    '05:02 sell 1 -128 Hedge_3',
    '05:02 sell 1 -128 Hedge_2',
  ]);
  const side = { ...grid, BuyHedgeLossMode: 'cumulative', HedgeIncludeGridInCumulative: true };
  await tellBoth([0, -29, -63, -64], side, ['05:01 buy 1 -28 Grid_BUY_T1', '05:03 sell 2 -64 Hedge_Cumulative_BUY']);
});

test('a single hedge always has a stop', async () => {
  const stopsOf = (inputs: Inputs, stop: number) =>
    tellBoth([0, -99], { HedgeStopLossPips: 0, ...inputs }, ['05:01 sell 1 -99 Hedge_2'], {
      also: ({ stops }) => assert.equal(stops[1], stop),
    });
  await stopsOf({}, 2901);
  await stopsOf({ SellStopLoss: 200 }, 301);
});

test('a refused hedge is tried on every tick and told of every two minutes', () =>
  tellBoth([0, -99, -99, -99, -99], { HedgeLotPercent: 1e5 }, [], {
    also: ({ events, journal }) => {
      assert.equal(events.filter(({ event }) => event === 'reject').length, 4);
      assert.equal(times(journal, 'Failed to open hedge: 10019'), 2);
      assert.equal(times(journal, 'SINGLE hedge trigger'), 2);
    },
  }));

const exits: [string, Inputs, prices: number[], closed: string, reason: string][] = [
  ['fixed profit', { SellHedgeExitProfit: 25 }, [-124, -125], '05:03 buy 1 -124', 'SELL hedge fixed profit target'],
  [
    'one percent of volume and price',
    { SellHedgeExitProfitPercent: 1 },
    [-119, -121],
    '05:03 buy 1 -120',
    'SELL hedge profit percentage target',
  ],
  [
    'the trade is closed',
    { Exits: '05:05' },
    [-99, -99, -99, -99, -99],
    '05:06 buy 1 -98',
    'Original BUY trade closed',
  ],
  ['indicators', { SellHedgeExitMinProfit: 10 }, [-109, -110], '05:03 buy 1 -109', 'SELL hedge exit strategy matched'],
  [
    'too large a loss',
    { SellHedgeTriggerLoss: 20 },
    [0, 1],
    '05:03 buy 1 2',
    'SELL hedge emergency close — loss exceeds 5x trigger threshold',
  ],
];
test('each exit method closes the hedge', async () => {
  for (const [, inputs, prices, closed, reason] of exits)
    for (const side of ['BUY', 'SELL'] as const) {
      const { deals, journal } = await tell(source, side, 'gold', {
        prices: [0, -99, ...prices],
        inputs: { ...TRADE, ...inputs },
      });
      assert.ok(deals.map((deal) => deal.trim()).includes(closed), `${reason}: ${deals}`);
      assert.deepEqual([times(journal, 'Reason: '), times(journal, `Reason: ${reason}`)], [1, 1], `${side}: ${reason}`);
    }
});
