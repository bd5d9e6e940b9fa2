import assert from 'node:assert/strict';
import { test } from 'node:test';
import { decodeText } from '../base/text_file';
import { ciParseMQL5Source, otherProgram } from './indicator_source';

const SOURCE = `#property copyright "input int Fake = 1;"
#property indicator_buffers 4
#property indicator_label3 "Signal"
// input int Old = 5;
/* input int Older = 6;
   input int Oldest = 7; */
enum Mode { SLOW, FAST = 5, /* best */ FASTEST, };
enum Frame { THIN = STYLE_SOLID, WORKED_OUT, DOTS = STYLE_DOT };
input group "Moving average"
input int Period = 14; // bars
sinput color Line = C'255,128,0';
input ENUM_MA_METHOD
   Method = MODE_SMA /* smoothed */;
input datetime From=D'2024.01.31 00:00';
input string Url = "https://a;b"; input long Digits;
input int Größe = 3, Größte = 4;
input string Empty; input double Fast = (2 + 1) * 0.5, Slow = 3.5;
input group "Alerts";
input bool _Symbol = true;
void OnInit() { Print("input int Text = 9;"); PlotIndexSetString(1, PLOT_LABEL, "Fast"); PlotIndexSetString(2, PLOT_LABEL, "Old"); }
`;

test('every input of an indicator gives one parameter, in the order in which iCustom takes them', () => {
  const { params, ...rest } = ciParseMQL5Source(SOURCE, 'My RSI.MQ5');
  assert.deepEqual(
    params.map(({ type, name, value }) => `${type} ${name} = ${value}`),
    [
      'string group1 = "Moving average"',
      'int Period = 14',
      "color Line = C'255,128,0'",
      'ENUM_MA_METHOD Method = MODE_SMA',
      "datetime From = D'2024.01.31 00:00'",
      'string Url = "https:',
      'long Digits = 0',
      'int Größe = 3',
      'int Größte = 4',
      'string Empty = ""',
      'double Fast = (2 + 1) * 0.5',
      'double Slow = 3.5',
      'string group2 = "Alerts"',
      'bool _Symbol = true',
    ],
  );
  assert.deepEqual(rest, {
    name: 'My RSI',
    bufCount: 4,
    // biome-ignore lint/suspicious/noSparseArray: the first buffer has no label
    bufLabels: [, 'Fast', 'Signal'],
    members: new Map<string, number | string>([
      ['SLOW', 0],
      ['FAST', 5],
      ['FASTEST', 6],
      ['THIN', 'STYLE_SOLID'],
      ['DOTS', 'STYLE_DOT'],
    ]),
  });
  assert.deepEqual(ciParseMQL5Source('void OnStart() {}', 'a.txt'), {
    name: 'a.txt',
    bufCount: 1,
    bufLabels: [],
    params: [],
    members: new Map(),
  });
});

test('an Expert Advisor and a script are told from an indicator, also from an old one', () => {
  const cases: [source: string, other?: string][] = [
    ['int OnInit() { return 0; }\nvoid OnTick () {}', 'an Expert Advisor'],
    ['// Calls what OnCalculate() has drawn\nvoid OnTick() {}', 'an Expert Advisor'],
    ['void OnStart() {}', 'a script'],
    ['int OnCalculate(const int total) { return total; }\nvoid OnTick() {}'],
    ['#property indicator_chart_window\nint start() { return 0; }\nvoid OnStart() {}'],
    ['/* void OnTick() */ #include <Lines.mqh>'],
  ];
  for (const [source, other] of cases) assert.equal(otherProgram(source), other, source);
});

test('a source reads the same in each encoding that MetaEditor writes', () => {
  const little = Buffer.from(`\uFEFF${SOURCE}`, 'utf16le');
  for (const bytes of [Buffer.from(SOURCE), Buffer.from(`\uFEFF${SOURCE}`), little, Buffer.from(little).swap16()])
    assert.equal(decodeText(bytes), SOURCE);
});
