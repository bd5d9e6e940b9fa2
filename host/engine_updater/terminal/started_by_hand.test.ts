import assert from 'node:assert/strict';
import { test } from 'node:test';
import { startedByHand } from './started_by_hand';
import type { Start } from './starts';

const LINES: Record<string, Start['line']> = { t: 'terminal', l: 'login', a: 'attached', s: 'session', b: 'banner' };

/** "s10 b12H1": lines of these kinds, with their seconds and timeframes. */
const lines = (text: string): Start[] =>
  [...text.matchAll(/([a-z])(\d+)(\w*)/g)].map(([, kind, at, timeframe]) => ({
    name: 'Robot',
    at: Number(at) * 1000,
    line: LINES[kind!]!,
    symbol: 'XAUUSD',
    timeframe: timeframe || 'M5',
  }));

const cases: [name: string, engine: string, journal: string, byHand?: number, beside?: string][] = [
  ['the terminal’s own start, told in two lines', 's103 b130', 't100 a102'],
  ['… and again with its login', 's103 s106', 't100 a102 l105'],
  ['… of which a slow engine tells late', 's103 b118 s120 b160', 't100 a102 l105'],
  ['… which came late', 's103 s190', 't100 a102 l188'],
  ['an input was changed', 's103 s300', 't100 l104', 300],
  ['… just after the login', 's103 s106 s112', 't100 l105', 112],
  ['… after two logins in a row, which start it once', 's103 s111 s133', 't100 l106 l108', 133],
  ['… before it', 's103 s109 s116', 't100 l115', 109],
  ['… and the clock set back by then', 's103 s50', 't100', 50],
  ['before the terminal’s restart', 's50 s103', 't100'],
  ['the connection was lost later', 's103 s106 s501', 't100 l105 l500'],
  ['… and an input changed', 's103 s106 s501 s507', 't100 l105 l500', 507],
  ['… and an input changed, half a minute after it', 's103 s106 s530', 't100 l105 l500', 530],
  ['… with a slow engine', 's103 s120 s516', 't100 l105 l500'],
  ['… which has started no other engine', 's103 s106 s501', 't100 l105 l500', 501, 's104 s107'],
  ['… only later ones, by hand', 's103 s106 s501', 't100 l105 l500', 501, 's104 s107 s515'],
  ['… but a slow one, too', 's103 s106 s501', 't100 l105 l500', undefined, 's104 s120 s514'],
  ['… twice, and a slow one tells it once', 's103 s106 s501 s522', 't100 l105 l500 l521', undefined, 's104 s125 s541'],
  ['… neither time', 's103 s106 s506', 't100 l105 l500 l505', 506, 's104 s107'],
  ['… but one that was attached since', 's103 s106 s501', 't100 l105 l500', undefined, 's700'],
  ['… a minute after the start, beside one attached since', 's103 s106 s131', 't100 l105 l130', undefined, 's120 s132'],
  ['a look at another timeframe', 's103 s106 s300H1 s310', 't100 l105'],
  ['… where an input was changed', 's103 s106 s300H1 s305H1 s310', 't100 l105', 305],
  ['… while the connection was lost', 's103 s106 s300H1 s302H1 s310', 't100 l105 l301'],
  ['the engine was attached to a new chart of another timeframe', 's103 s106 s300H1', 't100 a102 l105 a299', 299],
  ['the terminal has not started since', 's50', '', 50],
  ['… and has only lost its connection', 's50', 'l49'],
  ['nothing has started', '', 't100'],
];
for (const [name, engine, journal, byHand, beside = ''] of cases)
  test(name, () => {
    const told = lines(journal);
    const terminal = told.find(({ line }) => line === 'terminal');
    assert.equal(startedByHand(lines(engine), terminal, told, lines(beside)), byHand && byHand * 1000);
  });
