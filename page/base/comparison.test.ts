import assert from 'node:assert/strict';
import { test } from 'node:test';
import { compare, countChanges } from './comparison';

const told = (before: string, after: string): string[] =>
  compare(before, after).map(({ sign, text, number }) => `${number ?? ''}${sign}${text}`);

const cases: [what: string, before: string, after: string, lines: string[], changes: number][] = [
  ['equal texts', 'a\nb', 'a\nb', ['1 a', '2 b'], 0],
  ['a changed line', 'a\nb\nc', 'a\nB\nc', ['1 a', '-b', '2+B', '3 c'], 1],
  ['lines that come in, one of them empty', 'a\nb', 'x\n\na\ny\nb', ['1+x', '2 ', '3 a', '4+y', '5 b'], 2],
  ['lines that go', 'a\nx\n\nb\ny', 'a\nb', ['1 a', '-x', '2 b', '-y'], 2],
  ['a moved line', 'a\nb\nc\nd', 'b\nc\na\nd', ['-a', '1 b', '2 c', '3+a', '4 d'], 2],
  [
    'changes between lines that repeat',
    'f\n{\nx\n}\ng\n{\ny\n}',
    'f\n{\nx\nif\n{\n}\n}\ng\n{\nY\n}',
    ['1 f', '2 {', '3 x', '4+if', '5+{', '6+}', '7 }', '8 g', '9 {', '-y', '10+Y', '11 }'],
    4,
  ],
  ['from nothing', '', 'a', ['1+a'], 1],
];
for (const [what, before, after, lines, changes] of cases)
  test(`compares ${what}`, () => {
    assert.deepEqual(told(before, after), lines);
    assert.equal(countChanges(compare(before, after)), changes);
  });

test('finds the few changes of a long source', () => {
  const source = Array.from({ length: 50_000 }, (_, n) => (n % 3 ? `line ${n}` : '}'));
  const edited = ['input int Added = 1;', ...source.with(30_000, '{').toSpliced(40_000, 0, '}', 'call();')];
  assert.equal(countChanges(compare(source.join('\n'), edited.join('\n'))), 4);
});
