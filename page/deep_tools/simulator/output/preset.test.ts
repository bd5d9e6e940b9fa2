import assert from 'node:assert/strict';
import { test } from 'node:test';
import { OFF } from '../testing/toggles';
import type { Toggles } from '../types';
import { preset } from './preset';

const on = <T>(values: T) => ({ on: true, ...values });

const made = (
  settings: Record<string, string | number | boolean>,
  toggles: Partial<Toggles>,
  caption = '',
  written = '',
) =>
  preset(
    { ...OFF, ...toggles },
    {
      settings,
      written: () => written,
      isPercent: () => caption === 'in %',
      isShownOnly: () => caption === '(shown only)',
      saysLong: () => false,
      distance: (_, pips) => ({ value: String(pips) }),
    },
    'XAUUSD',
    new Date('2026-01-02T03:04:05Z'),
  );

test("a preset holds the report's inputs, and names what this Expert Advisor cannot take", () => {
  const { text } = made(
    {
      '=== Risk ===': '',
      LotSize: '0.10',
      Größe: '2',
      BuyTakeProfit: '400',
      SellTakeProfit: '450',
      Note: '',
      Wide: 'a\r\nb',
    },
    { tp: on({ val: 200 }), hours: on({ val: [3, 4] }), hold: on({ val: 30 }) },
  );
  const [head, body] = text.split('[Sets]\n');
  assert.match(head!, /^; MT5 Parameter Set File\n.*\n; Symbol: XAUUSD {2}\| {2}2026-01-02 03:04\n/);
  assert.match(head!, /; Changes applied: 1 {3}\| {3}NOT APPLIED: 2 \(see end of file\)\n; Parameters written: 5\n/);
  assert.equal(
    body,
    `LotSize=0.10
Größe=2
BuyTakeProfit=200
SellTakeProfit=200
Wide=a b

; NOT APPLIED — this EA declares no such input, so MT5 would
; ignore these silently. The corresponding simulator toggles
; cannot affect a re-run of this EA:
;   BlockedHours = 3,4

; NOT APPLIED — cannot be written as an input:
;   Short trades (held under 30 min): no input can leave out trades by how long they lasted

; (2 section header(s) / blank value(s) omitted — not EA inputs)
`,
  );
});

/** The written values that differ from the report's, then how many changes were written and how many were not. */
const cases: [
  name: string,
  settings: Record<string, string | number | boolean>,
  toggles: Partial<Toggles>,
  changed: string,
  counts: [number, number],
][] = [
  ['one side only', { SellTakeProfit: '9' }, { tp: on({ val: 5 }) }, 'SellTakeProfit=5', [0, 1]],
  ['a target for both sides', { TakeProfit: '9' }, { tp: on({ val: 5 }) }, 'TakeProfit=5', [1, 0]],
  [
    'stops named in pips',
    { BuyStopLossPips: '9', SellStopLossPips: '9' },
    { sl: on({ val: 5 }) },
    'BuyStopLossPips=5 SellStopLossPips=5',
    [1, 0],
  ],
  [
    'each lot by its own value, one of 0 stays off',
    { LotSize: '0.10', BaseLotSize: '0.50', FixedLotSize: '0', RiskPerTradePct: '2' },
    { lot: on({ val: 0.5 }) },
    'LotSize=0.05 BaseLotSize=0.25 RiskPerTradePct=1',
    [3, 0],
  ],
  ['lots in thousandths', { Lots: '0.005' }, { lot: on({ val: 0.4 }) }, 'Lots=0.002', [1, 0]],
  ['never below the smallest lot', { Lots: '0.01' }, { lot: on({ val: 0.4 }) }, '', [0, 0]],
  ['the value that it has', { TakeProfit: '5.0' }, { tp: on({ val: 5 }) }, 'TakeProfit=5', [0, 0]],
  ['a multiplier of 1', { Lots: '0.01' }, { lot: on({ val: 1 }) }, '', [0, 0]],
  [
    'the limit of generated EAs, typed as a loss',
    { MaxDailyLossAmount: 300 },
    { daily: on({ val: -500 }) },
    'MaxDailyLossAmount=500',
    [1, 0],
  ],
  [
    'a limit that is written as a loss',
    { MaxDailyLoss: '-900' },
    { daily: on({ val: 500 }) },
    'MaxDailyLoss=-500',
    [1, 0],
  ],
  ['a percentage is no amount', { MaxDailyLoss: '5' }, { daily: on({ val: 500 }) }, '', [0, 1]],
  [
    'hours and days that the backtest left out stay out',
    { BlockedHours: '22, 3', BlockedDays: 'Sun' },
    { hours: on({ val: [3, 4] }), dow: on({ val: ['Sun', 'Fri'] }) },
    'BlockedHours=22,3,4 BlockedDays=Sun,Fri',
    [2, 0],
  ],
  ['hours with a 0 in front', { BlockedHours: '03, 22' }, { hours: on({ val: [4] }) }, 'BlockedHours=03,22,04', [1, 0]],
  ['an empty list of hours', { BlockedHours: '' }, { hours: on({ val: [3] }) }, 'BlockedHours=3', [1, 0]],
  ['a side as text', { TradeDirection: 'BOTH' }, { dir: on({ val: 'sell' }) }, 'TradeDirection=SELL', [1, 0]],
  ['a side as a number of an enumeration', { TradeDirection: '2' }, { dir: on({ val: 'sell' }) }, '', [0, 1]],
  ['a heading is no side', { Direction: '=== Direction ===' }, { dir: on({ val: 'buy' }) }, '', [0, 1]],
  [
    'switches of both sides, under a heading',
    { Direction: '=== Direction ===', AllowBuy: 'true', AllowSell: 'true' },
    { dir: on({ val: 'buy' }) },
    'AllowSell=false',
    [1, 0],
  ],
  ["an author's own form of hours", { BlockedHours: '22:00-23:30' }, { hours: on({ val: [3] }) }, '', [0, 1]],
  ["an author's own form of days", { BlockedDays: 'Mon-Wed' }, { dow: on({ val: ['Fri'] }) }, '', [0, 1]],
  ["the list that a copy's guards only show", { Sim_BlockedHours: '3' }, { hours: on({ val: [4] }) }, '', [0, 1]],
  ['an input that is shown only', { LotSize: '0.8' }, { lot: on({ val: 0.5 }) }, '', [0, 1]],
  ['a switch takes no hours', { BlockedHours: true }, { hours: on({ val: [3] }) }, '', [0, 1]],
  ['pause and target have no input', { A: 1 }, { consec: on({ max: 3, skip: 3 }), profit: on({ val: 9 }) }, '', [0, 0]],
];

for (const [name, settings, toggles, changed, counts] of cases)
  test(name, () => {
    const caption = name.startsWith('a percentage') ? 'in %' : name.endsWith('shown only') ? '(shown only)' : '';
    const { text, written, notApplied } = made(settings, toggles, caption);
    const lines = text.split('\n').filter((line) => /^\w+=/.test(line));
    const own = Object.entries(settings).map(([input, value]) => `${input}=${value}`);
    assert.equal(lines.filter((line) => !own.includes(line)).join(' '), changed);
    assert.deepEqual([written, notApplied], counts);
  });

test('the inputs of both sides are shown once where they change alike', () => {
  const shown = (BuyStopLoss: string, SellStopLoss: string) => {
    const [change] = made({ BuyStopLoss, SellStopLoss }, { sl: on({ val: 150 }) }).changes;
    return `${change!.from} → ${change!.to}`;
  };
  assert.deepEqual([shown('100', '100'), shown('100', '200')], ['100 → 150', '100/200 → 150/150']);
});

test('what a change costs is said beside it', () => {
  const remark = (settings: Record<string, string>, toggles: Partial<Toggles>, written = '') =>
    made(settings, toggles, '', written).changes[0]!.remark;
  const daily = on({ val: 500 });
  for (const limit of ['300', '-300'])
    assert.match(remark({ MaxDailyLossUSD: '900', MaxDailyLoss: limit }, { daily })!, /loosens the limit the backtest/);
  assert.match(remark({ MaxDailyLoss: '900' }, { daily }, '300')!, /loosens the limit of your source/);
  assert.equal(remark({ MaxDailyLoss: '900' }, { daily }, '900'), undefined);
  assert.match(remark({ Lots: '0.01' }, { lot: on({ val: 0.4 }) })!, /smallest/);
});
