import assert from 'node:assert/strict';
import { test } from 'node:test';
import { isOutOfSight } from './trader_code';

const CASES: [code: string, expected: boolean][] = [
  ['', false],
  ['\n'.repeat(400), false],
  ['int a = 1;\n\n\nint b = 2;', false],
  [`int a = 1;${'\n'.repeat(9)}// later`, false],
  [`${'\n'.repeat(400)}return false;`, true],
  [`// Notes\n${' \t\n'.repeat(400)}return false;`, true],
  [`// Notes\n${' '.repeat(400)}return false;`, true],
  [`int a = 1;${'\t'.repeat(60)}return false;`, true],
  // As a console pads what is copied from it
  [`int a = 1;${' '.repeat(90)}\nint b = 2;`, false],
];
for (const [code, expected] of CASES)
  test(JSON.stringify(code.replace(/(\s)\s{8,}/g, '$1…')), () => assert.equal(isOutOfSight(code), expected));
