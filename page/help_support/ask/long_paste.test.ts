import assert from 'node:assert/strict';
import { test } from 'node:test';
import { fitting } from './long_paste';

const line = (second: number) => `10:00:0${second} order`;
const log = [1, 2, 3].map(line).join('\n');

const newestFirst = log.split('\n').toReversed().join('\n');
const times = (...all: string[]) => all.map((time) => `2026.01.05 ${time} order`).join('\n');

for (const [what, text, room, kept] of [
  ['all that fits', `${log}\n`, log.length, log],
  ['whole lines, the newest', log, log.length - 1, [2, 3].map(line).join('\n')],
  ['lines that just fit', log, 2 * line(1).length + 1, [2, 3].map(line).join('\n')],
  ['the end of a line that is too long', log, 5, 'order'],
  ['the beginning of other text', 'Why does\nmy engine wait?', 8, 'Why does'],
  ['the question before a log', `Why?\n${log}`, 25, `Why?\n${line(3)}`],
  ['the question after a log', `${log}\nWhy?`, 25, `${line(3)}\nWhy?`],
  ['the end of a long last message', `${log}\nreply: {\n"signal": "none"\n}`, 24, '"signal": "none"\n}'],
  ['a question that names a time', `Why at 10:00:02?\n${log}`, 36, `Why at 10:00:02?\n${line(3)}`],
  ['the newest lines, where they stand first', `Why?\n${newestFirst}`, 25, `Why?\n${line(3)}`],
  [
    'the newest lines of a log over midnight',
    times('23:59:57', '23:59:58', '00:00:01', '00:00:02'),
    51,
    times('00:00:01', '00:00:02'),
  ],
  [
    'the newest lines over midnight, where they stand first',
    times('00:00:02', '00:00:01', '23:59:58', '23:59:57'),
    51,
    times('00:00:02', '00:00:01'),
  ],
  [
    'the beginning of a question that names a time',
    `Why at 10:00:02?\n${'int a = 1;\n'.repeat(9)}`,
    16,
    'Why at 10:00:02?',
  ],
  ['the beginning of a long question', `Why does my engine wait?\n${log}`, 8, 'Why does'],
  ['nothing where there is no room', log, 0, ''],
] as const)
  test(`a long paste: ${what}`, () => assert.equal(fitting(text, room), kept));
