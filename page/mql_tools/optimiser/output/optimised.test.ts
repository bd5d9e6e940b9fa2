import assert from 'node:assert/strict';
import { test } from 'node:test';
import { withoutDuplicates } from '../../source/changes/duplicates';
import type { PatchRecord } from '../../source/changes/patch_record';
import { SourceView } from '../../source/reading/view';
import type { Patched } from '../changes';
import { optimised } from './optimised';

const SOURCE = `//+-----+
//| Trend |
//+-----+
#property strict
input int A = 1;
int OnInit() { return 0; }
void OnTick() { }
void OnDeinit(const int reason) { }`;

const change = (title: string, more: Partial<PatchRecord> = {}) =>
  ({ id: title, title, priority: 'high', estimated_delta: 0, confidence: 0, ...more }) as PatchRecord;
const patched = (text: string, more: Partial<Patched> = {}): Patched => ({
  text,
  applied: [],
  skipped: [],
  gain: 0,
  ...more,
});
const ABOUT = { planned: 5, net: 9637, now: new Date('2025-10-28T07:12:40Z') };

test('the box says what was done, and a second run puts one new box in its place', () => {
  const applied = [
    change('Version: 3.00 → 12.00', { priority: 'low', confidence: 100 }),
    change('BLOCK losing hours: 5,6,22h\n\\ and a long text that goes on  [+$2,511 est.]', {
      priority: 'critical',
      estimated_delta: 2511,
    }),
    // What the gate would bring, had it found its place.
    change('BLOCK losing hours: 7h  [+$99 est.]', { estimated_delta: 99, countedWith: 'gate' }),
    change('SET BuySL=480', { estimated_delta: 500, isAtBest: true }),
  ];
  const first = optimised(patched(`\uFEFF${SOURCE}`, { applied, gain: 7151.6 }), ABOUT);
  assert.equal(
    first.code,
    `//+------------------------------------------------------------------+
//| OPTIMISED BY ULVREN ANALYSER                                     |
//| Generated : 2025-10-28 07:12:40                                  |
//| Changes   : 4   applied, 1   skipped                             |
//| Est. P&L  : $9,637      → $16,789     (+74%)                     |
//+------------------------------------------------------------------+
// [LOW] Version: 3.00 → 12.00 [100% conf.]                        |
// [CRI] BLOCK losing hours: 5,6,22h \\ and a long… [est. +$2,511]  |
// [HIG] BLOCK losing hours: 7h                                    |
// [HIG] SET BuySL=480 [at best +$500]                             |
//+------------------------------------------------------------------+

${SOURCE}`,
  );
  const more = { applied: applied.slice(0, 1), skipped: [{ change: change('Trail'), reason: 'none' }], gain: -5 };
  const again = optimised(patched(first.code, more), { ...ABOUT, net: 5 });
  assert.equal(again.code.split('\n\n').slice(1).join('\n\n'), SOURCE);
  assert.match(again.code, /1 {3}applied, 4 {3}skipped.*\n\/\/\| WARNINGS {2}: Not applied: Trail — none +\|\n/);
  assert.equal(again.projection, undefined);
  const below = `// Mine\n${first.code}`;
  assert.ok(
    optimised(patched(below, more), ABOUT).code.endsWith(`\n\n${below}`),
    "a box below a comment is the author's",
  );
  assert.equal(optimised(patched(first.code), ABOUT).code, first.code, 'without a change the source stays as it is');
});

const DUPLICATES: [name: string, text: string, expected: string, ...names: string[]][] = [
  [
    'the last one stays',
    'input int A = 1; // a\ninput int B;\ninput int A = 2;',
    'input int B;\ninput int A = 2;',
    'A',
  ],
  [
    'beside a comment of two lines',
    'input int A = 1; /* a\ninput int B; */\ninput int A = 2;',
    ' /* a\ninput int B; */\ninput int A = 2;',
    'A',
  ],
  ['declared three times', 'input int A=1;\nsinput int A=2;\n input double A=3;', ' input double A=3;', 'A'],
  [
    'names that differ behind an "ö"',
    'input int LotGröße = 1;\ninput int LotGrößte = 2;\ninput int LotGröße = 3;',
    'input int LotGrößte = 2;\ninput int LotGröße = 3;',
    'LotGröße',
  ],
  [
    'names that differ behind a sign of their country',
    'input int Nº1;\ninput int Nº2;\ninput int aª;\ninput int aµ;\ninput int a¹;',
    'input int Nº1;\ninput int Nº2;\ninput int aª;\ninput int aµ;\ninput int a¹;',
  ],
  ['in a comment', 'input int A = 1;\n// input int A = 2;', 'input int A = 1;\n// input int A = 2;'],
  ['two on a line', 'input int A = 1; input int B = 1;\ninput int A = 2;', ' input int B = 1;\ninput int A = 2;', 'A'],
  ['one of several names', 'input int A = 1, B = 1;\ninput int A = 2;', 'input int A = 1, B = 1;\ninput int A = 2;'],
  [
    'in branches',
    '#ifdef X\ninput int A = 1;\n#else\ninput int A = 2;\n#endif\n#ifdef Y\ninput int A = 3;\n#endif',
    '#ifdef X\ninput int A = 1;\n#else\ninput int A = 2;\n#endif\n#ifdef Y\ninput int A = 3;\n#endif',
  ],
];
for (const [name, text, expected, ...names] of DUPLICATES)
  test(`duplicate inputs: ${name}`, () => {
    const found = withoutDuplicates(new SourceView(text));
    assert.deepEqual([found.source.text, found.names], [expected, names]);
  });
