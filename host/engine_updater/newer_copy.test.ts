import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Input } from '../chart_file/chart_file';
import { carryInputs } from './carry_inputs';
import { newCopyName } from './newer_copy';

test('a newer copy has its release in its name, and never the name of another', () => {
  const cases: [running: string, version: string, taken: string[], expected: string][] = [
    ['Robot', '1.90', [], 'Robot_r190'],
    ['Robot_r184', '1.90', ['Robot_r190'], 'Robot_r190b'],
    ['Robot_r190b', '1.90', [], 'Robot_r190'],
    ['Robot_r190', '1.90', [], 'Robot_r190b'],
    ['DHL(1)_R2', 'beta', [], 'DHL(1)_r0'],
    ['Robot', '2', ['', ...'bcdefgh'].map((suffix) => `Robot_r2${suffix}`), 'Robot_r2xrs'],
  ];
  for (const [running, version, taken, expected] of cases)
    assert.equal(
      newCopyName(running, version, (name) => taken.includes(name), 1000),
      expected,
    );
});

test('a tuned chart keeps its values, one on the standard takes the new standard, and both keep build and magic number', () => {
  const chart = 'A=1.0 B=2 InpBuildUID=U InpMagicNumber=7 D=5';
  const cases: [
    name: string,
    chart: string,
    names: string,
    old: string,
    next: string,
    expected: string,
    dropped?: string,
  ][] = [
    ['no standard is known', chart, '', '', 'A=3', chart],
    ['B is gone', chart, 'A InpBuildUID C D', '', '', 'A=1.0 InpBuildUID=U InpMagicNumber=7 D=5', 'B'],
    [
      'standard',
      chart,
      '',
      'A=1.0 B=2 InpMagicNumber=1',
      'A=3 B= InpMagicNumber=1 InpBuildUID=X',
      'A=3 B= InpBuildUID=U InpMagicNumber=7 D=5',
    ],
    ['typed another way', chart, '', 'A=1.00 B=2', 'A=3', chart],
  ];
  const inputs = (text: string) => text.split(' ').map((input) => input.split('=') as Input);
  const preset = (text: string) => (text ? `; a preset\n${text.replaceAll(' ', '||1||2\r\n')}\r\n` : null);
  for (const [name, given, names, old, next, expected, dropped = ''] of cases) {
    const carried = carryInputs(inputs(given), names ? names.split(' ') : undefined, preset(old), preset(next));
    assert.deepEqual([carried.inputs, carried.dropped.join(' ')], [inputs(expected), dropped], name);
  }
});
