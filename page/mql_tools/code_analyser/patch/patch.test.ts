import assert from 'node:assert/strict';
import { test } from 'node:test';
import { checkSource } from '../../../../tools/mql5_check';
import { EVERYTHING, sourceWith } from '../../../ea_codegen/testing';
import { SourceView } from '../../source/reading/view';
import { PATCH_FIELDS } from './fields';
import { patchInputs } from './patch';

const CASES: [what: string, source: string, typed: Record<string, string>, patched: string, changes: string[]][] = [
  [
    'a symbol keeps its quotes and the comment behind it',
    'input string TradeSymbol = "EURUSD"; // Traded',
    { patchSymbol: 'XAU"$&' },
    'input string TradeSymbol = "XAU\\"$&"; // Traded',
    ['Symbol'],
  ],
  [
    'names that begin alike',
    'input int BuyGridTier1TP1 = 5;\ninput int BuyGridTier1TP1Pct = 50;',
    { patchBuyT1TP1: ' 7 ' },
    'input int BuyGridTier1TP1 = 7;\ninput int BuyGridTier1TP1Pct = 50;',
    ['BUY Grid Tier1 TP1'],
  ],
  [
    'every declaration, but none in a comment',
    '// input int MagicNumber = 1;\n#ifdef A\ninput int MagicNumber = BUILD;\n#else\ninput int MagicNumber = 22;\n#endif',
    { patchMagic: '7' },
    '// input int MagicNumber = 1;\n#ifdef A\ninput int MagicNumber = 7;\n#else\ninput int MagicNumber = 7;\n#endif',
    ['Magic Number', 'Magic Number'],
  ],
  [
    'confidence is typed in percent',
    'input double AI_ConfidenceThreshold = 0.4;',
    { patchAiConf: '30' },
    'input double AI_ConfidenceThreshold = 0.3;',
    ['AI Confidence Threshold'],
  ],
  [
    'where a source counts it in percent, it stays so',
    'input int AI_ConfidenceThreshold = 40;',
    { patchAiConf: '30' },
    'input int AI_ConfidenceThreshold = 30;',
    ['AI Confidence Threshold'],
  ],
  ['the same value again', 'input double LotSize = 0.1;', { patchLot: '0.10' }, 'input double LotSize = 0.1;', []],
  ...['150', '0.5', '-5'].map((typed): (typeof CASES)[number] => [
    `no confidence of ${typed}%`,
    'input double AI_ConfidenceThreshold = 0.4;',
    { patchAiConf: typed },
    'input double AI_ConfidenceThreshold = 0.4;',
    [],
  ]),
  [
    'what an input cannot hold is left out',
    'input int MACD_Fast = 12; input bool DrawdownPauseOnly = true; input int MagicNumber = 1; input int BuyStopLoss = 9;\ninput double LotSize = 1;',
    {
      ...{ patchMacdFast: '3.5', patchDdPauseOnly: 'false; Sleep(9)', patchMagic: '99999999999', patchMaPeriod: '5' },
      ...{ patchBuySL: '-50', patchLot: '1e99' },
    },
    'input int MACD_Fast = 12; input bool DrawdownPauseOnly = true; input int MagicNumber = 1; input int BuyStopLoss = 9;\ninput double LotSize = 1;',
    [],
  ],
];
for (const [what, source, typed, expected, labels] of CASES)
  test(`patched inputs: ${what}`, () => {
    const result = patchInputs(new SourceView(source), typed);
    assert.equal(result.source.text, expected);
    assert.deepEqual(
      result.changes.map(({ label }) => label),
      labels,
    );
  });

test('with every field filled only the lines of these inputs change, and the source still compiles', async () => {
  const source = new SourceView(sourceWith(...EVERYTHING));
  const typed = Object.fromEntries(PATCH_FIELDS.map(({ id, isText }) => [id, isText ? 'false' : '3']));
  const { source: patched, changes, refused } = patchInputs(source, typed);
  const before = source.text.split('\n');
  const after = patched.text.split('\n');
  const changed = after.flatMap((line, index) => (line === before[index] ? [] : line.trim()));
  assert.deepEqual(changed.sort(), changes.map((change) => change.new).sort());
  assert.ok(changes.length > 30);
  assert.equal(
    refused.every(({ fault }) => fault.startsWith('This source has no input')),
    true,
  );
  assert.deepEqual(await checkSource(patched.text, { warnings: true }), []);
});
