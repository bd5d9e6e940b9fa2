import assert from 'node:assert/strict';
import { test } from 'node:test';
import { parseLine } from './parse_line';

const at = (text: string): number => Date.parse(`${text}Z`);
const DAY = '2025.12.31';

test('lines are read in every form in which they are written and copied', () => {
  const cases: [line: string, t: number | undefined, tod: string, src: string, msg: string][] = [
    ['KL\t0\t10:15:02.123\tExperts\ta\tb ', at('2025-12-31T10:15:02.123'), '10:15', 'Experts', 'a\tb'],
    ['KL\t0\t10:15:02.123\tT(1) (US30.cash,M5)\ta', at('2025-12-31T10:15:02.123'), '10:15', 'T(1) (US30.cash,M5)', 'a'],
    ['KL\t0\t10:15:02.123\tTerminal\ta', undefined, '10:15', 'Terminal', 'a'],
    ['2026.08.14 14:37:21.837\tCore 1\ta\tb', at('2026-08-14T14:37:21.837'), '14:37', 'Core 1', 'a\tb'],
    ['2026.08.14 14:37:21.837\ta', at('2026-08-14T14:37:21.837'), '14:37', '', 'a'],
    // The tester puts the simulated time first.
    [
      '2026.08.14 14:37:21.837\tCore 1\t2024.02.08 15:55:12   T (EURUSD,M5) a',
      at('2024-02-08T15:55:12'),
      '15:55',
      'T (EURUSD,M5)',
      'a',
    ],
    ['KL\t0\t10:15:02.123\tTester\tT (EURUSD,M5)  a', undefined, '10:15', 'T (EURUSD,M5)', 'a'],
    ['T (US30.cash,M5) a', undefined, '', '', 'T (US30.cash,M5) a'],
    [
      'KL\t0\t10:15:02.123\tExperts\tT (EURUSD,M5) a',
      at('2025-12-31T10:15:02.123'),
      '10:15',
      'Experts',
      'T (EURUSD,M5) a',
    ],
    [' a text ', undefined, '', '', 'a text'],
  ];
  for (const [line, t, tod, src, msg] of cases) assert.deepEqual(parseLine(line, DAY), { t, tod, src, msg }, line);
  for (const line of ['', ' \t ', 'KL\t0\t10:15:02.123\tExperts\t ']) assert.equal(parseLine(line, DAY), undefined);
});
