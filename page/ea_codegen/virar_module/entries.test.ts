import assert from 'node:assert/strict';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { quiet, runTrial, sourceForTrials, storyteller, told } from '../testing';
import { answering, filesFolder, sourceOnService, view } from './testing/service';

const on = { enabled: true };
const form = { positionManagement: { gridTrading: on, hedging: on } };
const source = sourceOnService(form);

/** Grid levels come 30 and 60 units below the trade, the hedge once it has lost 100 dollars. */
const TRADE = {
  Entries: 'BUY 05:00',
  ...{ BuyStopLoss: 400, BuyTakeProfit: 300, BuyGridTier1Count: 2, BuyGridTier1LotSize: 1 },
  ...{
    BuyGridTier1TP1: 200,
    BuyGridTier1SL1: 300,
    BuyGridTier1TP1Pct: 100,
    BuyGridTier2Count: 0,
    BuyGridTier3Count: 0,
  },
};
const PRICES = [0, -29, -59, -99];
const tellBoth = storyteller(source, { ...TRADE, Brain_WarmupMinutes: 0 });

test('every new position follows the factors, for BUY and SELL', () =>
  tellBoth(
    PRICES,
    { BuyHedgeTriggerLoss: 50 },
    ['05:01 buy 0.5 -28 Grid_BUY_T1', '05:02 buy 0.5 -58 Grid_BUY_T1', '05:03 sell 0.25 -99 Hedge_2'],
    {
      settings: answering(view({ lot_multiplier: 0.5, sl_multiplier: 2, tp_multiplier: 0.5 })),
      stops: [-799, -628, -658, 3101],
      targets: [151, 72, 42, 0],
    },
  ));

test('a grid level takes its profit where the factor says, whole or in two parts', async () => {
  const settings = answering(view({ tp_multiplier: 1.5 }));
  const grid = { BuyGridTier1Count: 1, BuyGridTier1TP2: 300, BuyGridTier1SL2: 50, BuyTakeProfit: 0 };
  const opened = '05:01 buy 1 -28 Grid_BUY_T1';
  await tellBoth([0, -29, 180, 280], grid, [opened, '05:03 sell 1 280 [tp]'], { settings });
  // Half of it at 1.5 times 200 from -28, the rest at 1.5 times 300
  await tellBoth(
    [0, -29, 180, 280, 400, 430],
    { ...grid, BuyGridTier1TP1Pct: 50 },
    [opened, '05:03 sell 0.5 280 Grid_BUY_T1_TP1_50pct', '05:05 sell 0.5 430 [tp]'],
    { settings },
  );
});

const DAY = '2024.05.06';
const lots: [string, object, Record<string, number | boolean>, withdrawn: number, string][] = [
  ['the cap', { confidence: 100, session_quality: 100, lot_multiplier: 2 }, {}, 0, '1.25 1.25'],
  ['against the bias', { confidence: 80, market_bias: 'BEARISH' }, {}, 0, '0.55 1.1'],
  ['the other bias', { confidence: 80, market_bias: 'BULLISH' }, {}, 0, '1.1 0.55'],
  [
    'the floor of the bias',
    { confidence: 80, market_bias: 'BEARISH' },
    { Brain_DirectionalBiasReduction: 0.05 },
    0,
    '0.1 1.1',
  ],
  ['a lot below that floor', { session_quality: 0, lot_multiplier: 0.1, market_bias: 'BEARISH' }, {}, 0, '0.07 0.07'],
  ['an uncertain bias', { confidence: 50, market_bias: 'BEARISH' }, {}, 0, '0.95 0.95'],
  ['a drawdown', {}, {}, 700, '0.6 0.6'],
  ['a deep drawdown', {}, {}, 1200, '0.25 0.25'],
  ['a deep drawdown and a careful view', { lot_multiplier: 0.1 }, {}, 1200, '0.1 0.1'],
  ['a drawdown without protection', {}, { Brain_DrawdownProtect: false }, 1200, '1 1'],
  ['lots of their own', { lot_multiplier: 0.1 }, { Brain_ApplyLotMult: false }, 1200, '1 1'],
];
test('the factor of the lot', async () => {
  for (const [name, payload, inputs, withdrawn, expected] of lots) {
    const events = await runTrial(source, {
      bars: quiet(2),
      inputs: { Entries: 'BUY 05:05,SELL 05:05', LotSize: 1, Brain_WarmupMinutes: 0, ...inputs },
      settings: { ...answering(view(payload)), payments: `${DAY} 05:02 balance ${-withdrawn}` },
    });
    assert.equal(events.flatMap(({ event, volume }) => (event === 'deal' ? volume : [])).join(' '), expected, name);
  }
});

test('an announced event keeps the Expert Advisor out, and the signal log says so', async () => {
  const blocked = answering(view({ block_entries: true, block_reason: 'CPI 100%s' }));
  const refused = {
    // Each of its two levels once
    'Grid BUY tier 1 blocked': 2,
    'Hedge SELL for ticket #2 blocked': 1,
    'BRAIN v4.0: Blocked - CPI 100%s': 3,
  };
  await tellBoth(PRICES, { Brain_WarmupMinutes: 1 }, [], { settings: blocked, journal: refused });

  const files = filesFolder();
  const run = (inputs: Record<string, number | boolean>) =>
    runTrial(source, {
      bars: quiet(1),
      inputs: { Entries: 'BUY 05:00,SELL 05:00', Brain_WarmupMinutes: 0, ...inputs },
      settings: { files, ...blocked },
    });
  assert.deepEqual(told(await run({}), 'deal', 'type'), []);
  const rows = readFileSync(join(files, 'Files/SignalLog_XAUUSD.csv'), 'utf8').trimEnd().split('\r\n').slice(1);
  assert.deepEqual(
    rows.map((row) => row.split(',').at(-1)),
    ['Virar.BlockEntries', 'Virar.BlockEntries'],
  );
  assert.deepEqual(told(await run({ Brain_BlockOnEvents: false }), 'deal', 'type'), ['05:00 buy', '05:00 sell']);
});

test('levels that cannot open while the price passes them wait, also those that the module has not been asked about', async () => {
  const off = { TradingOff: '05:01-05:03', BuyHedgeTriggerLoss: 0 };
  const opened = ['05:06 buy 1 -28 Grid_BUY_T1'];
  await tellBoth([0, -59, -59, -70, -70, 0, -29], off, opened, {
    settings: answering(view({})),
    journal: { 'Broker: trading is off': 1 },
  });
  // Money for one lot alone, until the trader pays in
  await tellBoth([0, -59, -59, -59, -59, 0, -29], { BuyHedgeTriggerLoss: 0 }, opened, {
    settings: { ...answering(view({})), deposit: 3000, payments: '2024.05.06 05:03 balance 100000' },
  });
});

const same: [string, Record<string, number | boolean>, Record<string, string>][] = [
  ['during the warm-up', { Brain_WarmupMinutes: 30 }, answering(view({ lot_multiplier: 0.5, block_entries: true }))],
  ['switched off', { Brain_Enable: false }, answering(view({ lot_multiplier: 0.5, block_entries: true }))],
  ['in the strategy tester', {}, {}],
];
test('until the view counts, the Expert Advisor trades as one without the module', async () => {
  const deals = async (text: string, inputs: object, settings: object) => {
    const bars = [[2000, 2000, 1999.4, 1999.4], ...quiet(2, 1999), ...quiet(6, 2004)] as const;
    const events = await runTrial(text, {
      bars: bars as never,
      inputs: { ...TRADE, Entries: 'BUY 05:00,SELL 05:20', LotSize: 1, RiskPerTradePct: 1, ...inputs },
      settings: settings as never,
    });
    return told(events, 'deal', 'type', 'volume', 'price', 'sl', 'tp');
  };
  const expected = await deals(sourceForTrials(form), {}, {});
  assert.ok(expected.length > 4);
  for (const [name, inputs, settings] of same)
    assert.deepEqual(await deals(source, { Brain_WarmupMinutes: 0, ...inputs }, settings), expected, name);
});
