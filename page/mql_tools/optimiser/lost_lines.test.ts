import assert from 'node:assert/strict';
import { test } from 'node:test';
import { findLostLines } from './lost_lines';

test('a line is lost when neither it nor another value of it is left', () => {
  const source = [
    '#property version "1.00"',
    '',
    '// Grid',
    'input int Stop = 20;',
    '  Print("a", 7);',
    'Init(); Trade();',
  ];
  const patched = [
    ...['#property version   "12.00"', 'int added;', 'input int Stop = 300; // was 20', '  Print("bb", 9);'],
    ...['Init();', '  if(IsBlocked()) return;', ' Trade();'],
  ];
  assert.deepEqual(findLostLines(source.join('\n'), patched.join('\n')), ['// Grid']);
});
