import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type Start, startedByHand } from './starts';

/** "s10 b12": a line of each kind, with its second. */
const lines = (text: string): Start[] =>
  text.split(' ').flatMap((line) => {
    if (!line) return [];
    const at = Number(line.slice(1)) * 1000;
    return { name: line[0] === 'l' ? 'login' : 'Robot', at, line: line[0] === 's' ? 'session' : 'banner' };
  });

const cases: [name: string, engine: string, terminal: number | undefined, logins: string, byHand?: number][] = [
  ['the terminal’s own start, told in two lines', 's103 b130', 100, ''],
  ['… and again with its login', 's103 s106', 100, ''],
  ['… which came late', 's103 s190', 100, 'l188'],
  ['an input was changed', 's103 s300', 100, 'l104', 300],
  ['… and the clock set back by then', 's103 s50', 100, '', 50],
  ['before the terminal’s restart', 's50 s103', 100, ''],
  ['the terminal has not started since', 's50', undefined, '', 50],
  ['… and has only lost its connection', 's50', undefined, 'l49'],
  ['nothing has started', '', 100, ''],
];
for (const [name, engine, terminal, logins, byHand] of cases)
  test(name, () => {
    const start = terminal === undefined ? undefined : { name: 'terminal', at: terminal * 1000 };
    assert.equal(startedByHand(lines(engine), start, lines(logins)), byHand && byHand * 1000);
  });
