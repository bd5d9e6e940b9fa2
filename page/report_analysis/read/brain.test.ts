import assert from 'node:assert/strict';
import { test } from 'node:test';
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
