import assert from 'node:assert/strict';
import { test } from 'node:test';
import { fitting } from './long_paste';

const line = (second: number) => `10:00:0${second} order`;
const log = [1, 2, 3].map(line).join('\n');

for (const [what, text, room, kept] of [
  ['all that fits', `${log}\n`, log.length, log],
  ['whole lines, the newest', log, log.length - 1, [2, 3].map(line).join('\n')],
  ['lines that just fit', log, 2 * line(1).length + 1, [2, 3].map(line).join('\n')],
  ['the end of a line that is too long', log, 5, 'order'],
  ['the beginning of other text', 'Why does\nmy engine wait?', 8, 'Why does'],
  ['nothing where there is no room', log, 0, ''],
] as const)
  test(`a long paste: ${what}`, () => assert.equal(fitting(text, room), kept));
