import assert from 'node:assert/strict';
import { test } from 'node:test';
import { virarModule } from '../../ea_codegen/virar_module/testing';
import { detectBrain } from './brain';

const CALLS = 'Brain_OnInit(); Brain_OnTick (); if(Brain_CanOpenNew(x))';

const cases: [string, string, string | null][] = [
  ['all three calls', CALLS, 'v3'],
  ['two of them', 'Brain_OnInit(); Brain_OnTick();', 'unknown'],
  ['a v4 marker beside the calls', `${CALLS} "brain_v4.dat"`, 'v4'],
  ['a v4 marker alone', '#define BRAIN_VERSION = "4"', 'v4'],
  ['a longer name is another function', 'MyBrain_OnInit();', null],
  ['nothing', '', null],
];
for (const [name, source, version] of cases)
  test(`Virar module: ${name}`, () => {
    const found = detectBrain(source);
    assert.deepEqual([found.detected, found.version], [version !== null, version]);
  });

test('Virar inputs: the last declaration holds, without quotes', () => {
  const source = `${CALLS}
    input bool Brain_On = false; input  bool Brain_On = true;
    sinput int Brain_Level=3; input string Brain_Key = "a'b"; input ENUM_X Brain_Mode = X; input int Brain_None;`;
  assert.deepEqual(detectBrain(source).pillars, {
    Brain_On: { type: 'bool', value: 'true' },
    Brain_Level: { type: 'int', value: '3' },
    Brain_Key: { type: 'string', value: 'ab' },
  });
});

test('the module of a generated Expert Advisor shows its version and all its inputs, in their order', () => {
  const { version, pillars } = detectBrain(virarModule({ interval: 0, warmup: 0, dd_threshold: 7.5 }));
  assert.equal(version, 'v4');
  assert.deepEqual(
    Object.entries(pillars!).map(([name, { type, value }]) => `${type} ${name.replace('Brain_', '')} ${value}`),
    [
      'bool Enable true',
      'int SynthesisInterval 60',
      'int WarmupMinutes 30',
      'bool ApplyLotMult true',
      'bool ApplySLMult true',
      'bool ApplyTPMult true',
      'bool BlockOnEvents true',
      'bool DrawdownProtect true',
      'double DDThreshPct 7.5',
      'bool LogJournal true',
      'string WorkerURL https://build.qv-roruduzev.example',
      'bool EnableGate5 true',
      'double DirectionalBiasReduction 0.5',
      'bool AllowOutcomeReporting true',
      'bool AllowMicroLot true',
    ],
  );
});
