import assert from 'node:assert/strict';
import { test } from 'node:test';
import { flat } from '../../../base/settings';
import { EVERYTHING, formWith, SWITCHES, sourceWith } from '../../../ea_codegen/testing';
import { LAB } from '../../../report_analysis/lab_run';
import { testedInputs } from '../../../report_analysis/tested_inputs';
import type { Settings } from '../../../report_analysis/types';
import { customConfig } from '../../../strategy_lab/inputs/custom_config';
import { SourceView } from '../reading/view';
import { mismatch, otherStarts } from './tested_values';

const startsOf = (text: string, tested: Settings, changed = text) =>
  otherStarts(new SourceView(text), changed, tested).map(({ name, tested: used, start }) =>
    [name, used, start].join(' '),
  );

const VALUES: [declaration: string, tested: string, told?: string][] = [
  ['input double Stop = 900; // BUY stop', '2400.0', 'Stop 2400 900'],
  ['sinput double Stop = 0.50;', '0.5'],
  ['input bool Stop = false;', 'true', 'Stop true false'],
  ['input bool Stop = 1;', 'true'],
  ['input ENUM_TIMEFRAMES Stop = PERIOD_H4;', '16388'],
  ['input ENUM_TIMEFRAMES Stop = PERIOD_H4;', 'PERIOD_H4'],
  ['input ENUM_TIMEFRAMES Stop = PERIOD_CURRENT;', '16385', 'Stop H1 CURRENT'],
  ['#define LEAST (90) // pips\n#define USUAL LEAST * 10\ninput int Stop = USUAL;', '900'],
  ['#define USUAL 90\ninput int Stop = USUAL;', '900', 'Stop 900 90'],
  ['#ifdef GOLD\n#define USUAL 900\n#else\n#define USUAL 90\n#endif\ninput int Stop = USUAL;', '900'],
  ['#ifdef GOLD\ninput int Stop = 900;\n#else\ninput int Stop = 90;\n#endif', '900'],
  ['input double Stop = 3 * 0.1;', '0.3'],
  ['input int Stop = ELSEWHERE;', '5'],
  ['input ENUM_MA_METHOD Stop = MODE_EMA;', '2'],
  ['input string Stop = "5";', '6'],
  ['input int Stop = 5; // Magic number', '6'],
  ['input int Fast = 12, Stop = 26;', '27', 'Stop 27 26'],
];
for (const [declaration, tested, told] of VALUES)
  test(`tested with ${tested}: ${declaration.replaceAll('\n', ' ')}`, () =>
    assert.deepEqual(startsOf(declaration, { Stop: tested }), told ? [told] : []));

test('what a tool has changed is meant to differ', () => {
  const source = 'input int Stop = 900;\ninput int Target = 400;';
  assert.deepEqual(startsOf(source, { Stop: '2400', Target: '500' }, source.replace('900', '300')), ['Target 500 400']);
});

const declared = (names: readonly string[]) => names.map((name) => `input int ${name} = 1;`).join('\n');
const reportOf = (names: readonly string[]): Settings => Object.fromEntries(names.map((name) => [name, '1']));
const named = (start: string, count: number) => Array.from({ length: count }, (_, at) => `${start}${at}`);

const PAIRS: [name: string, source: string, report: Settings, expected?: { found: number; all: number }][] = [
  [
    'another author',
    declared(['Lots', 'Magic', 'Fast']),
    reportOf(['Lots', ...named('Inp', 9)]),
    { found: 1, all: 10 },
  ],
  [
    'few inputs that all have',
    declared(['Lots', 'Magic']),
    reportOf(['Lots', 'Magic', ...named('Inp', 9)]),
    { found: 2, all: 11 },
  ],
  ['an earlier version', declared(named('Inp', 8)), reportOf(named('Inp', 30))],
  [
    'inputs in an included file',
    `#include "Inputs.mqh"\n${declared(['Lots'])}`,
    reportOf(['Lots', ...named('Inp', 9)]),
  ],
  ['no inputs in the source', 'void OnTick() { }', reportOf(['Lots'])],
  ['no inputs in the report', declared(['Lots']), {}],
  ['titles of groups', declared(['Lots']), { Lots: '1', '--- Risk': '', '--- Times': '', '--- Other': '' }],
];
for (const [name, source, report, expected] of PAIRS)
  test(`a source beside a report: ${name}`, () => assert.deepEqual(mismatch(new SourceView(source), report), expected));

test('a run of the Strategy Lab and the source of the same forms belong together, whatever is switched on', () => {
  for (const changes of [[], EVERYTHING, ...Object.values(SWITCHES).map((change) => [change])]) {
    const settings = { Source: LAB, Engine: 'custom', ...flat(customConfig(formWith(...changes))) } as Settings;
    const [source, tested] = [sourceWith(...changes), testedInputs(settings)];
    assert.deepEqual([mismatch(new SourceView(source), tested), startsOf(source, tested)], [undefined, []]);
  }
});
