import assert from 'node:assert/strict';
import { test } from 'node:test';
import { trades } from '../testing/sample_trades';
import type { Insights, Trade } from '../types';
import { insights } from './insights';

const CASES: [name: string, list: Partial<Trade>[], symbol: string, expected: Partial<Insights>][] = [
  [
    'without trades',
    [],
    'XAUUSD',
    { n: 0, avgWin: 500, avgLoss: 300, rr: 5 / 3, sugBuySL: 3600, badHours: [], overallWR: 0, bestMinHold: 0 },
  ],
  ['a pair without trades', [], 'EURUSD', { sugBuySL: 3600, sugBuyTP: 6000 }],
  [
    'a pair that never lost: the wins tell how far it moves',
    [{ entry_price: 1.10001, pnl: 5, move: 0.005 }],
    'EURUSD',
    { rr: 5 / 3, sugBuySL: 36 },
  ],
  [
    'gold: stops in cents, whatever it won in money',
    [
      { pnl: 500, move: 20 },
      { pnl: -250, move: -10 },
    ],
    'XAUUSD',
    { avgWin: 500, avgLoss: 250, sugBuySL: 1200, sugSellTP: 2400, trailAct: 900, trailDist: 400 },
  ],
  [
    'a stop out tells how long the money lasted, not where a stop belongs',
    [
      { pnl: 500, move: 20 },
      { pnl: -250, move: -10 },
      { pnl: -9000, move: -360, exit_comments: 'so 12.5%' },
    ],
    'XAUUSD',
    { sugBuySL: 1200 },
  ],
  [
    'nor do losers of a few cents, where a stop would close the winners, too',
    [
      { pnl: 500, move: 20 },
      { pnl: -5, move: -0.05 },
      { pnl: -10, move: -0.1 },
    ],
    'XAUUSD',
    { sugBuySL: 1440 },
  ],
  [
    'a pair: stops in pips, trailing in tenths of them',
    [
      { entry_price: 1.10001, pnl: 5, move: 0.002 },
      { entry_price: 1.1, pnl: -5, move: -0.004 },
    ],
    'EURUSD.m',
    { rr: 0.5, targetRR: 1.5, sugBuySL: 48, sugBuyTP: 72, trailAct: 90, trailDist: 40 },
  ],
  [
    'an hour and a day that lose; two trades are too few',
    [
      ...[10, 10, 10].map((hour) => ({ hour, dow: 'Tue', pnl: -50 })),
      ...[3, 3].map((hour) => ({ hour, dow: 'Wed', pnl: -50 })),
      ...[5, 5, 5].map((hour) => ({ hour, dow: 'Sun', pnl: -50 })),
      ...[7, 7, 7, 7, 7].map((hour) => ({ hour, dow: 'Fri', pnl: 10 })),
    ],
    '',
    {
      ...{ badHours: [5, 10], badHourPnL: -300, badHourN: 6, goodHours: [7] },
      ...{ badDays: ['Tue'], badDayPnL: -150, badDayN: 3, maxConsecLoss: 8 },
    },
  ],
  [
    'by holding time; of equal gains the shortest limit',
    [
      { hold_min: 4, pnl: -30 },
      { hold_min: 29, pnl: 10 },
      { hold_min: 30, pnl: 0 },
      { hold_min: 120, pnl: 20 },
    ],
    '',
    { shortN: 2, shortWR: 0.5, shortPnL: -20, medN: 1, medWR: 0, longWR: 1, bestMinHold: 5, bestMinHoldGain: 30 },
  ],
  [
    'ends at targets and stops',
    [
      { pnl: 1, tp: 2010, exit_price: 2009.95 },
      { pnl: 1, tp: 0, exit_price: 0.05 },
      { pnl: -1, sl: 1990, exit_price: 1989.8 },
    ],
    '',
    { tpHitRate: 0.5, slHitRate: 0 },
  ],
  [
    'costs change what was earned, not how far prices went and where they ended',
    [
      { price_pnl: 20, pnl: -10, move: 2, tp: 2002, exit_price: 2002 },
      { price_pnl: -20, pnl: -50, move: -2, sl: 1998, exit_price: 1998 },
    ],
    'XAUUSD',
    { totalPnL: -60, overallWR: 0, avgLoss: 30, rr: 1, sugBuySL: 240, tpHitRate: 1, slHitRate: 1 },
  ],
];
for (const [name, list, symbol, expected] of CASES)
  test(`insights: ${name}`, () => {
    const found = insights(trades(list), symbol);
    assert.deepEqual(
      Object.fromEntries(Object.keys(expected).map((key) => [key, found[key as keyof Insights]])),
      expected,
    );
  });
