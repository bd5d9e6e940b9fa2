import assert from 'node:assert/strict';
import { readFileSync } from 'node:fs';
import { test } from 'node:test';
import { checkSource, runExpert } from '../../../tools/mql5_check';
import { quiet, sourceWith } from '../../ea_codegen/testing';
import { SourceView } from '../source/reading/view';
import { BLOCKS, editSource, findEdits, type Typed } from './edit';
import { ALL_FIELDS } from './fields';
import { withHeader } from './header';

const generated = new SourceView(readFileSync('page/ea_codegen/reviewed/everything_on.mq5', 'utf8'));
const edited = (text: string, typed: Typed): string => editSource(new SourceView(text), typed).text;
const blockOf = (text: string, key: string): string => BLOCKS[key]!(new SourceView(text)).text;

const LINES: [what: string, before: string, typed: Typed, after: string][] = [
  ['a value', 'input int MaxBuyPositions = 3;', { maxBuy: '5' }, 'input int MaxBuyPositions = 5;  // Logic Editor;'],
  [
    'a comment stays behind the mark',
    'input double LotSize=0.10; // Lots',
    { lotSize: '0.2' },
    'input double LotSize=0.2;  // Logic Editor; // Lots',
  ],
  [
    'the second edit of a line',
    'input double LotSize = 0.2;  // Logic Editor; // Lots',
    { lotSize: '0.3' },
    'input double LotSize = 0.3;  // Logic Editor; // Lots',
  ],
  [
    'more code on the line',
    'input double LotSize = 0.1; input int MagicNumber = 7;',
    { lotSize: '0.2' },
    'input double LotSize = 0.2; input int MagicNumber = 7;',
  ],
  [
    'a comment that goes on',
    'input double LotSize = 0.1; /* Lots\n of gold */',
    { lotSize: '0.2' },
    'input double LotSize = 0.2; /* Lots\n of gold */',
  ],
  [
    'the live declaration',
    '// input double LotSize = 0.1;\ninput double LotSize = 0.1;',
    { lotSize: '0.2' },
    '// input double LotSize = 0.1;\ninput double LotSize = 0.2;  // Logic Editor;',
  ],
  [
    'each branch',
    '#ifdef GOLD\ninput double LotSize = 1;\n#else\ninput double LotSize = 2;\n#endif',
    { lotSize: '3' },
    '#ifdef GOLD\ninput double LotSize = 3;  // Logic Editor;\n#else\ninput double LotSize = 3;  // Logic Editor;\n#endif',
  ],
  ['the same number', 'input double LotSize = 0.10;', { lotSize: '0.1' }, 'input double LotSize = 0.10;'],
  ['an emptied field', 'input double LotSize = 0.10;', { lotSize: '' }, 'input double LotSize = 0.10;'],
  ['no such input', 'input double LotSize = 0.10;', { maxBuy: '5' }, 'input double LotSize = 0.10;'],
  ['a whole number only', 'input int MaxBuyPositions = 3;', { maxBuy: '2.5' }, 'input int MaxBuyPositions = 3;'],
  [
    'the build’s magic number',
    'input int MagicNumber = QVX_BUILD_MAGIC;',
    { magic: '12' },
    'input int MagicNumber = 12;  // Logic Editor;',
  ],
  [
    'a text with signs of its own',
    'input string TradeSymbol = "EURUSD";',
    { symbol: 'A"$&\\' },
    'input string TradeSymbol = "A\\"$&\\\\";  // Logic Editor;',
  ],
  [
    'a variable, not the one with a longer name',
    'int UseMagicNumber = 1;\nint MagicNumber = 7;',
    { magic: '8' },
    'int UseMagicNumber = 1;\nint MagicNumber = 8;  // Logic Editor;',
  ],
  [
    'a choice that is no text there',
    'input HEDGE HedgingMethod = BY_LOSS;',
    { hedgeMethod: 'both' },
    'input HEDGE HedgingMethod = BY_LOSS;',
  ],
  [
    'points as decimals',
    'input double TrailingActivatePts = 50;\ninput double TrailingDistancePts = 20;',
    { trailAct: '100', trailDist: '10.5' },
    'input double TrailingActivatePts = 100.0;  // Logic Editor;\ninput double TrailingDistancePts = 10.5;  // Logic Editor;',
  ],
  [
    'one trigger for both sides',
    'input double BuyHedgeTriggerLoss = 50;\ninput double SellHedgeTriggerLoss = 60;',
    { hedgeTrigger: '80' },
    'input double BuyHedgeTriggerLoss = 80;  // Logic Editor;\ninput double SellHedgeTriggerLoss = 80;  // Logic Editor;',
  ],
  [
    'every multiplier',
    'a = HedgeLossAmount * 5; b = HedgeLossAmount*5.5;',
    { hedgeEmergency: '7' },
    'a = HedgeLossAmount * 7; b = HedgeLossAmount*7;',
  ],
  ['no multiplier of 0', 'a = HedgeLossAmount * 5;', { hedgeEmergency: '0' }, 'a = HedgeLossAmount * 5;'],
  [
    'hours and days',
    'int _bh[]={3,14};\nint _bd[]={1};',
    { blockHours: '0, 08', day: '1,5' },
    'int _bh[]={0, 8};\nint _bd[]={1,5};',
  ],
  [
    'no hours and days any more',
    'int _bh[]={3};\nint _bd[]={1};',
    { blockHours: '', day: '' },
    'int _bh[]={-1};\nint _bd[]={-1};',
  ],
  ['no such hour', 'int _bh[]={3};', { blockHours: '3,24' }, 'int _bh[]={3};'],
];
for (const [what, before, typed, after] of LINES)
  test(`edits a value: ${what}`, () => assert.equal(edited(before, typed), after));

const ENTRIES: [what: string, body: string, block: string][] = [
  ['as generated', '\n  a();\n  // Row\n  bool buySignal = x;\n\n  if(buySignal) b();\n', 'bool buySignal = x;'],
  ['spaced', 'bool  buySignal=x; if ( buySignal ) { b(); }', 'bool  buySignal=x;'],
  [
    'a mention in a comment',
    '// bool buySignal\n bool buySignal = x; // if(buySignal)\n if(buySignal) b();',
    'bool buySignal = x; // if(buySignal)',
  ],
  ['no signal', ' if(x) b(); ', 'if(x) b();'],
];
for (const [what, body, block] of ENTRIES)
  test(`finds the entry rules: ${what}`, () => {
    const source = `void CheckBuyEntry() {${body}}`;
    assert.equal(blockOf(source, 'buyCondCode'), block);
    assert.equal(
      edited(source, { buyCondCode: 'c(); // "$&"\n' }),
      source.replace(block, () => (body.includes('\n') ? 'c(); // "$&"' : 'c(); // "$&"\n')),
    );
  });

const SIDE = 'PositionGetInteger(POSITION_TYPE)';
const EXITS: [what: string, body: string, buy: string, sell: string][] = [
  [
    'a branch for each side, each of which names the other',
    `if(type == POSITION_TYPE_SELL) { if(${SIDE} == POSITION_TYPE_BUY) { a(); } s(); }
     else if(type == POSITION_TYPE_BUY) { if(${SIDE} == POSITION_TYPE_SELL) { a(); } b(); }`,
    `if(${SIDE} == POSITION_TYPE_SELL) { a(); } b();`,
    `if(${SIDE} == POSITION_TYPE_BUY) { a(); } s();`,
  ],
  [
    'in a loop, with an else',
    `for(int i = 0; i < 9; i++) {\n if(skip(POSITION_TYPE_SELL)) { continue; }\n if (POSITION_TYPE_BUY == ${SIDE})\n {\n  b();\n }\n else\n {\n  s();\n }\n}`,
    'b();',
    's();',
  ],
  [
    'separate, behind a check that names both',
    `if(t != POSITION_TYPE_BUY && t != POSITION_TYPE_SELL) { return; }
     if(t == POSITION_TYPE_BUY && x) { b("}"); } if(t == POSITION_TYPE_SELL && x) { s(); /* } */ }`,
    'b("}");',
    's(); /* } */',
  ],
];
for (const [what, body, buy, sell] of EXITS)
  test(`finds the exit rules: ${what}`, () => {
    const source = `void CheckExits() {\n ${body}\n}`;
    assert.deepEqual([blockOf(source, 'buyExitCode'), blockOf(source, 'sellExitCode')], [buy, sell]);
    const both = edited(source, { buyExitCode: 'B();', sellExitCode: 'S();' });
    assert.deepEqual([blockOf(both, 'buyExitCode'), blockOf(both, 'sellExitCode')], ['B();', 'S();']);
    assert.equal(edited(both, { buyExitCode: buy, sellExitCode: sell }), source);
  });

test('a block is shown without its indentation, and gets it back', () => {
  const source = 'void CheckBuyEntry()\n{\n    if(x)\n    {\n        a();\n\n    }\n}';
  assert.equal(blockOf(source, 'buyCondCode'), 'if(x)\n{\n    a();\n\n}');
  const added = edited(source, { buyCondCode: 'if(x)\n{\n    a();\n\n}\nb();' });
  assert.equal(added, source.replace('\n    }', '\n    }\n    b();'));
  const crooked = source.replace('    {', '{');
  assert.equal(blockOf(crooked, 'buyCondCode'), 'if(x)\n{\n        a();\n\n    }');
});

test('exit rules that belong to no side alone are only shown', () => {
  const source = 'void CheckExits() { Close(1); Close(2); }';
  assert.deepEqual([blockOf(source, 'buyExitCode'), blockOf(source, 'sellExitCode')], ['Close(1);', 'Close(2);']);
  assert.equal(edited(source, { buyExitCode: 'x', sellExitCode: 'y' }), source);
});

test('equal rules of both sides: the edit lands on its own side', () => {
  const source = 'void CheckBuyEntry() { a(); } void CheckSellEntry() { a(); }';
  assert.equal(
    edited(source, { sellCondCode: 'b();' }),
    'void CheckBuyEntry() { a(); } void CheckSellEntry() { b(); }',
  );
});

/** What the controls hold before anyone types. */
const untouched: Typed = Object.fromEntries([
  ...ALL_FIELDS.map(({ key, read }) => [key, read(generated) ?? '']),
  ...Object.entries(BLOCKS).map(([key, find]) => [key, find(generated).text]),
]);

test('without an edit the source stays as it is', () => {
  assert.equal(editSource(generated, untouched).text, generated.text);
  assert.equal(editSource(new SourceView(''), {}).text, '');
});

test('a source with every switch, edited everywhere, compiles with the new values', async () => {
  const values = ALL_FIELDS.flatMap(({ key, control, read }) => {
    const value = read(generated);
    if (value === undefined) return [];
    const other = Array.isArray(control) && control.map(([choice]) => choice).find((choice) => choice !== value);
    return [[key, other || (control === 'text' ? 'EUR"USD' : '77')]];
  });
  const code = Object.keys(BLOCKS).map((key) => [key, `// Edited\n${untouched[key]}`]);
  const typed = Object.fromEntries([...values, ...code]);
  assert.equal(findEdits(generated, typed).filter(({ refused }) => !refused).length, values.length + 4);
  const result = editSource(generated, typed);
  for (const [key, value] of values)
    assert.equal(
      ALL_FIELDS.find((field) => field.key === key)!
        .read(result)
        ?.replace(/\.0$/, ''),
      value,
      key,
    );
  assert.deepEqual(await checkSource(result.text), []);
});

test('the Expert Advisor trades as edited', async () => {
  const source = new SourceView(sourceWith({ riskPerTradePct: 0 }));
  const exit = BLOCKS.buyExitCode!(source).text;
  const { text } = editSource(source, {
    lotSize: '0.3',
    buyTP: '0',
    buyCondCode: 'bool buySignal = iClose(TradeSymbol, PERIOD_M5, 1) == 2002;',
    sellCondCode: 'bool sellSignal = false;',
    buyExitCode: exit.replace('= false', '= PositionGetDouble(POSITION_PROFIT) > 100'),
  });
  const events = await runExpert(text, {
    bars: [...quiet(62), ...quiet(30, 2002), ...quiet(30, 2010)],
    settings: { symbol: 'XAUUSD', digits: 2, spread: 20, warmup: 60 },
  });
  assert.deepEqual(
    events
      .filter(({ event }) => event === 'deal')
      .map(({ entry, type, volume, price, tp }) => [entry, type, volume, price, tp]),
    [
      ['in', 'buy', 0.3, 2002.2, 0],
      ['out', 'sell', 0.3, 2010, 0],
    ],
  );
});

test('one box stands above an edited source, and the author’s own stays', () => {
  const first = withHeader(generated.text, '2025-10-28 07:12:40');
  assert.match(
    first,
    /^\/\/\+-{66}\+\n\/\/\| EDITED BY .+ {26}\|\n\/\/\| Modified: 2025-10-28 07:12:40 {32}\|\n\/\/\+-{66}\+\n\n/,
  );
  assert.ok(first.endsWith(generated.text));
  assert.equal(withHeader(first, '2025-10-29 00:00:00'), withHeader(generated.text, '2025-10-29 00:00:00'));
});
