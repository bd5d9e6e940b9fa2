import assert from 'node:assert/strict';
import { test } from 'node:test';
import { plain } from '../../report_analysis/testing/plain';
import { trades } from '../../report_analysis/testing/sample_trades';
import type { Settings, Trade } from '../../report_analysis/types';
import { profileOf } from '../report/profile';
import { foundStyle } from './found';
import { rulesFor } from './rules';
import { shapeOf } from './shape';
import { suggestedChanges } from './suggested_text';
import { patchValues, profileValues } from './suggested_values';
import { suggestionsFor } from './suggestions';

const report = (settings: Settings, list: readonly Partial<Trade>[] = []) => ({
  trades: trades(list),
  summary: { symbol: 'XAUUSD', period: 'M5 (2025.01.02 - 2025.10.27)' },
  settings,
});
const times = <T>(count: number, value: T): T[] => new Array(count).fill(value);

const BUYS = [...times(4, { pnl: 10 }), { pnl: -10, move: -2 }];
/** 17 of 20 won: 85%. */
const GOOD_BUYS = [...times(17, { pnl: 10 }), ...times(3, { pnl: -10 })];
/** On gold, a pip is 0.01 and the stop 1.2 times the mean losing move. */
const LOST_SELL = [{ dir: 'sell', pnl: -50, move: -5 }];
const HEDGE = [{ entry_time: '2024.01.02 14:21:00' }, { entry_time: '2024.01.02 14:28:59', dir: 'sell' }];
const LATE_HEDGE = [{ entry_time: '2024.01.02 14:29:59' }, { entry_time: '2024.01.02 14:30:00', dir: 'sell' }];
/** An hour with this many trades, of which some won. */
const hour = (key: number, count: number, won: number) =>
  Array.from({ length: count }, (_, at) => ({ hour: key, pnl: at < won ? 1 : -10 }));

/** Another hour: where none earns, none is blocked. */
const EARNED = [{ hour: 9, pnl: 5 }];

const cases: [settings: Settings, list: readonly Partial<Trade>[], expected: string[]][] = [
  [{ AI_ConfidenceThreshold: '0.50' }, [], []],
  [{ AI_ConfidenceThreshold: '0.49' }, [], ['0.49 → 0.65 | AI_ConfidenceThreshold = 0.65;']],
  [{ AI_ConfidenceThreshold: '0.1' }, [], ['0.1 → 0.3 | AI_ConfidenceThreshold = 0.30;']],
  [{ AI_BlockLowConfidence: 'true' }, [], []],
  [{ AI_BlockLowConfidence: false }, [], ['false → true | AI_BlockLowConfidence = true;']],
  [{ SellStopLoss: '600' }, LOST_SELL, []],
  [{ SellStopLoss: '601' }, LOST_SELL, ['601 → 600 | SellStopLoss = 600;']],
  [{ SellStopLoss: '' }, LOST_SELL, ['1600 → 600 | SellStopLoss = 600;']],
  [{ SellStopLoss: '0' }, LOST_SELL, []],
  [{ SellStopLoss: '1600' }, [{ dir: 'sell', pnl: -5, move: 0 }], []],
  [{ SellStopLoss: '1600' }, BUYS, []],
  [{ MaxDrawdownPercent: '15' }, [], []],
  [{ MaxDrawdownPercent: '16' }, [], ['16 → 10 | MaxDrawdownPercent = 10.0;']],
  [{ MaxDrawdownPercent: '20.5' }, [], ['20.5 → 12.5 | MaxDrawdownPercent = 12.5;']],
  [{ MaxBuyPositions: '2' }, BUYS, []],
  [{ MaxBuyPositions: '3' }, BUYS, ['3 → 2 | MaxBuyPositions = 2;']],
  [{ MaxBuyPositions: '3' }, GOOD_BUYS, []],
  [{ MaxSellPositions: '3' }, BUYS, []],
  [{ MaxSellPositions: 0 }, LOST_SELL, ['4 → 3 | MaxSellPositions = 3;']],
  [{ HedgeLossAmount: '100' }, HEDGE, ['100 → 250 | HedgeLossAmount = 250.0;']],
  [{ HedgeLossAmount: '100' }, LATE_HEDGE, []],
  [{}, hour(3, 4, 0), []],
  [{}, hour(3, 10, 3), []],
  [{}, hour(3, 7, 2), []],
  [{}, [...hour(3, 7, 2), ...EARNED], ['"" → "3" | // Add to IsTradingTimeAllowed():\n// Block hours: 3']],
  [
    { BlockedHours: '14, 1' },
    [...hour(3, 5, 1), ...EARNED],
    ['"14,1" → "1,3,14" | // Add to IsTradingTimeAllowed():\n// Block hours: 1, 3, 14'],
  ],
];

test('each rule fires at its limit', () => {
  for (const [settings, list, expected] of cases)
    assert.deepEqual(
      suggestionsFor(report(settings, list)).map(({ from, to, code }) => `${from} → ${to} | ${code}`),
      expected,
      JSON.stringify(settings),
    );
});

test('a change as text, whatever its reason holds, and for a source', () => {
  const given = { ...report({ AI_ConfidenceThreshold: '0.1' }), summary: { symbol: 'X\n#error' } };
  const [patch] = suggestionsFor(given);
  const text = suggestedChanges(given, [{ ...patch!, why: 'Low.\n\nSellStopLoss = 1;' }]);
  assert.match(text, /^\/\/\| Generated from: X #error backtest data/m);
  assert.equal(
    text.slice(text.indexOf('// [HIGH')),
    `// [HIGH PRIORITY] AI Engine: Raise AI_ConfidenceThreshold: 0.10 → 0.30
// Reason: Low. SellStopLoss = 1;
AI_ConfidenceThreshold = 0.30;

// ── Summary of the suggested changes ────────────────────────────
// 1. AI_ConfidenceThreshold: 0.1 → 0.3`,
  );
  const [value] = patchValues([patch!]);
  assert.deepEqual([value!.name, value!.value, value!.priority], ['AI_ConfidenceThreshold', '0.30', 'high']);
});

test('a report of many parts keeps its Expert Advisor', () => {
  const shape = (list: readonly Partial<Trade>[], settings: Settings = {}) => shapeOf(trades(list), settings).signs;
  assert.deepEqual(shape([]), []);
  assert.deepEqual(shape(HEDGE), ['buys and sells opened within ten minutes of each other']);
  assert.deepEqual(shape([{ vol: 1 }, { vol: 2 }, { vol: 3 }], { AI_x: '1' }), [
    'AI settings among the inputs',
    'more than two lot sizes',
  ]);
  const day = (count: number) => times(count, { entry_time: '2024.01.02 10:00:00' });
  assert.deepEqual([shape(day(15)), shape(day(16))], [[], ['16 trades/day']]);
});

test('distances are points, also where a point is not 1', () => {
  const gold = report({ BlockedHours: '22' }, [
    { pnl: 30, move: 30, hold_min: 600 },
    { pnl: -1600, move: -16, hold_min: 90 },
    ...hour(4, 5, 1),
  ]);
  // Winning moves of 30 and 0
  const { trailAct, trailDist, maxLossDollar, blockHours } = profileOf(gold);
  assert.deepEqual(
    { trailAct, trailDist, maxLossDollar, blockHours },
    {
      trailAct: 600,
      trailDist: 300,
      maxLossDollar: 200,
      blockHours: [4, 22],
    },
  );
  const values = new Map(profileValues(profileOf(gold)).map(({ name, value }) => [name, value]));
  assert.deepEqual([values.get('BlockedHours'), values.get('TrailingActivatePts')], ['"4,22"', '600']);
  assert.deepEqual(
    profileValues(profileOf(gold)).flatMap(({ name, enabled }) => (enabled === false ? name : [])),
    ['TrailingActivate', 'TrailingActivatePts', 'UseTrailingStop', 'TrailingDistance', 'TrailingDistancePts'],
    'what a trailing stop brings, the report does not tell',
  );

  const scalper = profileOf(report({}, [...times(19, { pnl: 5, hold_min: 12 }), { pnl: -4000, hold_min: 61 }]));
  assert.deepEqual(
    [scalper.isScalper, scalper.trailAct, scalper.maxHoldProtectMin, scalper.maxLossDollar],
    [true, 0, 120, 1000],
  );

  const holdsOn = (pnl: number) =>
    profileOf(
      report({}, [
        { pnl, hold_min: 20 },
        { pnl: -1, hold_min: 90 },
      ]),
    ).holdsThruDrawdown;
  assert.deepEqual(
    [holdsOn(5), holdsOn(-5)],
    [true, false],
    'losers are held longer than winners only where there are any',
  );
});

test('nothing is praised of a strategy that lost half of the account on the way', () => {
  const tested = report({}, [
    { pnl: 5, hold_min: 20 },
    { pnl: -1, hold_min: 90 },
  ]);
  const saysOf = (fall: string) => {
    const profile = profileOf({ ...tested, summary: { ...tested.summary, rel_dd_eq: `${fall}% (5000.00)` } });
    return `${plain(foundStyle(profile))} ${JSON.stringify(rulesFor(profile))}`;
  };
  const praise = /Preserve exit logic exactly|Do not change\.|Any deviation kills it/;
  assert.match(saysOf('49.90'), praise);
  assert.doesNotMatch(saysOf('50.00'), praise);
});
