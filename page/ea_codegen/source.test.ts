import assert from 'node:assert/strict';
import { readFileSync, writeFileSync } from 'node:fs';
import { availableParallelism } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { checkSource } from '../../tools/mql5_check';
import { cbInputsAudit } from './input_table';
import { EVERYTHING, SWITCHES, sourceWith } from './testing';

const fresh = sourceWith();
const whole = sourceWith(...EVERYTHING);
const names = Object.keys(SWITCHES);

/** Every switch alone, all at once, and each with two others further down the list. */
const forms: [string, string][] = [
  ['fresh', fresh],
  ['everything', whole],
  ...names.map((name): [string, string] => [name, sourceWith(SWITCHES[name]!)]),
  ...names.map((name, index): [string, string] => {
    const three = [name, names[(index + 4) % names.length]!, names[(index + 9) % names.length]!];
    return [three.join(' + '), sourceWith(...three.map((each) => SWITCHES[each]!))];
  }),
];

test('every form gives a source that compiles without a warning and has the inputs of the table', async () => {
  const waiting = [...forms];
  const faults: Record<string, string[]> = {};
  const work = async () => {
    for (let next = waiting.pop(); next; next = waiting.pop()) {
      const [name, source] = next;
      cbInputsAudit(source);
      const found = await checkSource(source, { warnings: true });
      if (found.length) faults[name] = found;
    }
  };
  await Promise.all(Array.from({ length: availableParallelism() }, work));
  assert.deepEqual(faults, {});
});

/** Other tools take the presence of these words for a feature. */
const MARKS: Record<string, RegExp> = {
  drawdown: /MaxDrawdown|EquityProtect|tradingDisabled/i,
  'daily loss': /DailyLoss|dailyHalted|DailyLimit/i,
  'position cap': /MaxBuyPositions|MaxSellPositions/i,
  grid: /GridLevel|GridCount|CheckGrid|EnableGridTrading/i,
  'grid cap': /GridMaxExposure|maxGridLoss|GridExposureCap/i,
  hedging: /OpenHedge|CheckHedging|HasHedge|HedgeLoss|EnableHedging/i,
  'hedge exits': /HedgeExit/i,
  virar: /Brain_(On|Can|Score|Get)|Brain4_/i,
  'candle monitoring': /EnableCandleMonitoring|MonitorAt/i,
  'candle filters': /CandlePatternGate|CandleEntryTiming/i,
  'advanced conditions': /AdvT?_/,
  'custom indicators': /iCustom|g_ci\d|CI\d_/,
  'own code': /\/\/--- User/i,
  'friday close': /Friday/i,
  'nothing we write':
    /AI_?Confidence|aiScore|CalculateAI|EnableAIEngine|lossPause|consecLoss|ConsecutiveLoss|BlockedHours|ADXSellGate/i,
};
test('a feature that is off is named nowhere', () => {
  for (const [feature, words] of Object.entries(MARKS)) {
    assert.ok(!words.test(fresh), feature);
    for (const [name, source] of forms.slice(2, 2 + names.length))
      if (!name.startsWith(feature)) assert.ok(!words.test(source), `${feature}, with ${name} on`);
  }
});

/** Kept as text for reviewers: read the difference, then write it with UPDATE=1. */
test('the whole sources are those that were reviewed', () => {
  const folder = join(import.meta.dirname, 'reviewed');
  for (const [name, source] of [
    ['fresh_form.mq5', fresh],
    // A source with news names the day on which it was written
    ['everything_on.mq5', whole.replace(/(?<=News calendar of )[\d-]+/, '2026-01-05')],
  ] as const) {
    const file = join(folder, name);
    if (process.env.UPDATE) writeFileSync(file, source);
    const reviewed = readFileSync(file, 'utf8');
    const lines = reviewed.split('\n');
    const line = source.split('\n').findIndex((text, index) => text !== lines[index]);
    assert.ok(source === reviewed, `${name} differs from line ${line + 1} on`);
  }
});

test("the terminal's list of inputs, which shows captions in place of names, has no line twice", () => {
  for (const source of [fresh, whole]) {
    // The tiers of a grid repeat theirs, each behind three inputs without a caption
    const captions = source.match(/(?<=^input (?!.*GridTier).*; \/\/ ).*/gm)!;
    assert.ok(captions.length > 40);
    assert.deepEqual(
      captions.filter((caption, index) => captions.indexOf(caption) < index),
      [],
    );
  }
});

test('other tools find their places in the text', () => {
  for (const source of [fresh, whole]) {
    assert.match(source, /^(\/\/.*\n){4}#property copyright ".*"\n#property version {3}"3\.00"\n#property strict\n/);
    assert.doesNotMatch(source, /^\/\/\+-+\+\n\n/m, 'a box stands right above what it heads');
    for (const line of source.match(/^[ \t]*s?input\b.*/gm)!)
      assert.match(line, /^input (group "[^"]+"|\w+ \w+ = ("([^"\\]|\\.)*"|-?[\d.]+|\w+);( \/\/ .*)?)$/);
    for (const head of ['int OnInit()', 'void OnTick()', 'void OnDeinit(const int reason)'])
      assert.ok(source.includes(`\n${head}\n{\n`), head);
    assert.match(source, /^ {4}ManageTrailingStops\(\); \/\/ Trailing stop$/m);
    assert.equal(source.match(/request\.type\s*=\s*ORDER_TYPE_SELL/g)?.length, 1);
    assert.match(source, /\{\n +request\.type = ORDER_TYPE_SELL;\n +\}/);
  }
  const comments = whole.match(/\/\/.*(BUY|SELL)\s+(ENTRY\s+CONDITION|EXIT).*/gi);
  assert.deepEqual(comments, [
    '// BUY ENTRY CONDITION 1: MACD Histogram (H1) > 0 AND',
    '// BUY ENTRY CONDITION 2: (RSI Value (M5) > 30 OR',
    '// BUY ENTRY CONDITION 3: RSI Value (M15) > 30)',
    '// SELL ENTRY CONDITION 1: MACD Histogram (M5) has left its 60-bar low OR',
    '// SELL ENTRY CONDITION 2: points travelled while MACD Histogram (H1) goes from -1 to 1 > 500',
    '// BUY EXIT 1: Candle Hammer (M5) > 0',
    '// SELL EXIT 1: MACD Histogram (M5) < 3 bars earlier',
  ]);
});
