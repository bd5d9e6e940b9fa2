import assert from 'node:assert/strict';
import { readFileSync } from 'node:fs';
import { test } from 'node:test';
import { entryPlaces } from './findings/entry_places';
import { whyNoExpert } from './findings/no_source';
import { isULVRGeneratedCode } from './findings/own_source';
import { followLineEnds, withLineEndsOf } from './reading/line_ends';
import { readSource, sourceReader } from './reading/read';
import { SourceView } from './reading/view';

const reviewed = (name: string) => readFileSync(`page/ea_codegen/reviewed/${name}.mq5`, 'utf8');

test('a gate for new trades stands ahead of them, in earlier sources behind what ends a grid', () => {
  const gated = (text: string) =>
    entryPlaces(new SourceView(text)).reduce((source, at) => source.insertLines(at, '    GATE'), new SourceView(text));
  const lines = (text: string) => gated(text).text.match(/.*\n.*\n {4}GATE/g);
  const entries = ['void CheckBuyEntry()\n{\n    GATE', 'void CheckSellEntry()\n{\n    GATE'];
  assert.deepEqual(lines(reviewed('fresh_form')), entries);
  assert.deepEqual(lines(reviewed('everything_on')), ['void CheckGridEntry()\n{\n    GATE', ...entries]);
  const earlier = reviewed('fresh_form').replace('void CheckBuyEntry()\n{', '$&\n    EndGridWithoutPositions(true);');
  assert.deepEqual(lines(earlier), ['{\n    EndGridWithoutPositions(true);\n    GATE', entries[1]]);
  assert.equal(gated('void OnTick() { CheckBuyEntry(); }').text, 'void OnTick() { CheckBuyEntry(); }');
});

test('sources of this application are known by two marks', () => {
  for (const name of ['everything_on', 'fresh_form']) assert.ok(isULVRGeneratedCode(reviewed(name)));
  const padding = ' '.repeat(50);
  assert.ok(!isULVRGeneratedCode(`input string TradeSymbol = "";${padding}`));
  assert.ok(!isULVRGeneratedCode('TradeSymbol Brain_OnTick'));
  assert.ok(isULVRGeneratedCode(`TradeSymbol Brain_OnTick${padding}`));
});

test('a file comes in as its author wrote it, with plain line ends', async () => {
  const text = '\uFEFFinput int Größe = 5;\r\n// Цена\rint a;\n';
  for (const bytes of [Buffer.from(text), Buffer.from(text, 'utf16le')])
    for (const end of ['', '\0'])
      assert.equal(await readSource(new Blob([bytes, end])), 'input int Größe = 5;\n// Цена\nint a;\n');
  assert.equal(await readSource(new Blob(['int a;\0'])), 'int a;');
});

const EXPERTS: [what: string, source: string, refused?: RegExp][] = [
  ['an Expert Advisor', 'void OnTick() { }'],
  ['handlers in an included file', '#property strict\n#include <Robots/Robot.mqh>'],
  ['included handlers, and a class with a start of its own', '#include "Bot.mqh"\nclass Bot { void OnStart() { } };'],
  ['one that trades by the clock', 'void OnTimer() { }'],
  ['an Expert Advisor that counts like an indicator', 'int OnCalculate() { return 0; }\nvoid OnTick(void) { }'],
  ['a script', '#include <Trade/Trade.mqh>\nvoid OnStart() { }', /a script, not an Expert Advisor/],
  ['an indicator', 'int OnInit() { return 0; }\nint OnCalculate(const int bars) { return bars; }', /an indicator, not/],
  ['a letter', 'Please call OnTick() on each price.', /neither OnTick/],
  ['a part of a source', 'void Repeat() { OnTick(); }', /neither OnTick/],
];
for (const [what, source, refused] of EXPERTS)
  test(`${refused ? 'refused' : 'taken'} as the source of a report: ${what}`, () =>
    refused ? assert.match(whyNoExpert(source) ?? '', refused) : assert.equal(whyNoExpert(source), undefined));

test("Windows' line ends come back, in added lines and after typing, too", async () => {
  const source = await readSource(new Blob(['\uFEFFint a;\r\nint b;\r\n']));
  assert.equal(withLineEndsOf(source, `// new\n${source}`), '// new\r\nint a;\r\nint b;\r\n');
  followLineEnds(source.trim(), 'int c;');
  assert.equal(withLineEndsOf('int c;', 'int d;\n'), 'int d;\r\n');
  const plain = await readSource(new Blob(['int e;\nint f;\n']));
  assert.equal(withLineEndsOf(plain, plain), 'int e;\nint f;\n');
});

test('of two files given in a row the later one counts, whichever is read first', async () => {
  const read = sourceReader();
  let finish = () => {};
  const slow = new Blob(['slow']);
  slow.arrayBuffer = () => new Promise((done) => (finish = () => done(new ArrayBuffer(4))));
  const first = read(slow);
  assert.equal(await read(new Blob(['quick'])), 'quick');
  finish();
  assert.equal(await first, undefined);
});
