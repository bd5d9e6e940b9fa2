import assert from 'node:assert/strict';
import { test } from 'node:test';
import { quiet, runTrial, sourceForTrials, told } from '../../testing';
import virarModule from '../../testing/virar_stand_in.mqh';

const source = sourceForTrials({ virarModule });
const buy = { Entries: 'BUY 05:00', BuyStopLoss: 1000, BuyTakeProfit: 500 };
const run = (inputs: Record<string, string | number | boolean>, settings = {}) =>
  runTrial(source, { bars: quiet(1), inputs: { ...buy, ...inputs }, settings });

test('the module is asked once before an entry and told after it', async () => {
  const events = await run({});
  const calls = told(events, 'print', 'text').filter((line) => line.includes('Virar:') || line.includes('OPENED'));
  assert.deepEqual(calls, [
    '05:00 Virar: init',
    '05:00 Virar: asked for BUY',
    '05:00 BUY OPENED | Ticket: 2',
    '05:00 Virar: saved BUY',
    '05:03 Virar: deinit',
  ]);
  assert.deepEqual(told(events, 'deal', 'comment'), ['05:00 1:1:0 TEST']);
});

test('a grid level that a scaled stop makes impossible holds up no hedge', async () => {
  const on = { enabled: true };
  const both = sourceForTrials({ virarModule, positionManagement: { gridTrading: on, hedging: on } });
  // The SELL grid is reached first; ten seconds later the BUY trade has lost 120 dollars
  const ticks = ['00:00,2000,2000.2', '01:00,2000.4,2000.6', '01:10,1999,1999.2'].map(
    (tick) => `2024.05.06 05:${tick}`,
  );
  const grid = { SellGridTier1SL1: 30, BuyGridTier1Count: 0, BuyGridTier2Count: 0, BuyGridTier3Count: 0 };
  const events = await runTrial(both, {
    bars: [],
    ticks: ['time,bid,ask', ...ticks].join('\n'),
    inputs: { Entries: 'BUY 05:00,SELL 05:00', LotSize: 1, Brain_TestSL: 0.5, ...grid },
  });
  assert.deepEqual(told(events, 'deal', 'type', 'comment').slice(2), ['05:01 sell Hedge_2']);
});

const entries: [string, Record<string, number | boolean>, string[], settings?: object][] = [
  ['a refusal drops the entry', { Brain_TestAllows: 0 }, []],
  [
    'its factors change volume and distances',
    { Brain_TestLot: 0.57, Brain_TestSL: 2, Brain_TestTP: 0.5 },
    ['05:00 0.05 1980.2 2002.7'],
  ],
  ['a too small lot becomes the least one', { Brain_TestLot: 0.05 }, ['05:00 0.01 1990.2 2005.2']],
  ['or drops the entry', { Brain_TestLot: 0.05, Brain_AllowMicroLot: false }, []],
  [
    'but never one above that of the form',
    { Brain_TestLot: 0.5, LotSize: 0.004 },
    ['05:00 0.004 1990.2 2005.2'],
    { 'volume-min': 0.001, 'volume-step': 0.001 },
  ],
  [
    'risk sizing replaces its lot, with its stop',
    { Brain_TestLot: 0.5, Brain_TestSL: 2, RiskPerTradePct: 2 },
    ['05:00 0.1 1980.2 2005.2'],
  ],
];
for (const [name, inputs, expected, settings] of entries)
  test(name, async () => assert.deepEqual(told(await run(inputs, settings), 'deal', 'volume', 'sl', 'tp'), expected));
