import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type Facts, nextStep } from './next_step';
import type { Pending } from './records';

const SECOND = 1000;
const MINUTE = 60 * SECOND;
/** A Sunday, 21:59 UTC. */
const NOW = Date.UTC(2026, 0, 4, 21, 59);

const PENDING: Pending = {
  from: 'Robot_r184',
  to: 'Robot_r190',
  template: 'QV-Roruduzev Robot_r190.tpl',
  release: '1.90',
  term: 't:1',
  symbol: 'XAUUSD',
  rel: ['Experts'],
  dropped: [],
  follow: false,
  preparedAt: NOW - 10 * MINUTE,
  orderedAt: 0,
  ackAt: 0,
  state: 'prepared',
  capable: true,
  note: '',
};
const ORDERED = { state: 'ordered', orderedAt: NOW - 5 * MINUTE, deadline: 1 } as const;
const APPLIED = { ...ORDERED, state: 'applied', ackAt: NOW - MINUTE } as const;
const MANUAL = { state: 'manual', capable: false } as const;

const FACTS: Facts = {
  running: ['Robot_r184'],
  inPlace: true,
  terminal: 'has copy',
  terminalStarted: false,
  logsRead: true,
  orderOut: false,
  window: 'weekend',
  stopped: false,
};
const LOADED = { terminalStarted: true };
const OUT = { ...LOADED, orderOut: true };
const answer = (what: string, at = NOW - MINUTE) => ({ ...OUT, answer: { at, what } });

const order = 'refreshTemplate writeOrder';
const cases: [name: string, pending: Partial<Pending>, facts: Partial<Facts>, next: string, effects: string][] = [
  ['just installed', { preparedAt: NOW - 59 * SECOND }, {}, 'prepared', 'refreshTemplate'],
  ['a minute old, the terminal has not started since', {}, {}, 'prepared', 'refreshTemplate askRestart'],
  ['started since, not five minutes old', { preparedAt: NOW - 4 * MINUTE }, LOADED, 'prepared', 'refreshTemplate'],
  ['started since', {}, LOADED, 'ordered', order],
  ['the build is on no chart', {}, { ...LOADED, running: [] }, 'prepared', ''],
  [
    'the build is on two charts',
    {},
    { ...LOADED, running: ['Robot_r184', 'Robot_r184'], inPlace: false },
    'prepared',
    '',
  ],
  ['its chart is in another terminal', {}, { ...LOADED, inPlace: false }, 'prepared', ''],
  ['… and nowhere else', {}, { ...OUT, inPlace: false, moved: true }, 'dropped', 'clearOrder'],
  ['a log cannot be read', {}, { ...LOADED, unread: 'Broker MT5' }, 'prepared', 'refreshTemplate'],
  ['… and may hold the terminal’s start', {}, { unread: 'Broker MT5' }, 'prepared', 'refreshTemplate'],
  ['an order is left from before a power cut', {}, { ...OUT, running: [] }, 'prepared', 'withdrawOrder'],
  ['the trader holds the version', {}, { ...OUT, stopped: true }, 'prepared', 'withdrawOrder'],
  ['started by hand just now', {}, { ...OUT, byHand: NOW - 59 * SECOND }, 'prepared', 'withdrawOrder'],
  ['started by hand since', {}, { ...OUT, byHand: NOW - MINUTE }, 'prepared', 'withdrawOrder markLogs askRestart'],
  ['… before the terminal’s restart', {}, { byHand: NOW - MINUTE }, 'prepared', 'refreshTemplate askRestart'],
  ['an answer to the withdrawn order', { orderedAt: NOW - 5 * MINUTE }, answer('applied'), 'applied', 'clearOrder'],
  ['the newer copy was deleted', {}, { ...LOADED, terminal: 'lacks copy' }, 'failed', 'fail clearOrder'],
  ['the trader has gone to another copy', {}, { ...LOADED, running: ['Robot'] }, 'dropped', 'clearOrder'],
  ['the trader has applied the template', {}, { ...LOADED, running: ['Robot_r190'] }, 'confirmed', 'done clearOrder'],

  ['no answer', ORDERED, OUT, 'ordered', 'refreshTemplate'],
  ['the engine waits', ORDERED, answer('waiting'), 'ordered', 'refreshTemplate'],
  ['an answer cut in the middle', ORDERED, answer('appl'), 'ordered', 'refreshTemplate'],
  ['an answer to an earlier order', ORDERED, answer('applied', NOW - 7 * MINUTE - 1), 'ordered', 'refreshTemplate'],
  ['the engine’s clock is behind', ORDERED, answer('applied', NOW - 7 * MINUTE), 'applied', 'clearOrder'],
  [
    'applied and started in one run',
    ORDERED,
    { ...answer('applied'), started: 'newer' },
    'confirmed',
    'done clearOrder',
  ],
  ['the engine refuses', ORDERED, answer('failed:no template'), 'failed', 'fail clearOrder'],
  ['the order is gone', ORDERED, LOADED, 'ordered', order],
  ['the trader holds the version', ORDERED, { ...OUT, stopped: true }, 'prepared', 'withdrawOrder'],
  ['… but the engine has switched', ORDERED, { ...answer('applied'), stopped: true }, 'applied', 'clearOrder'],
  ['started by hand', ORDERED, { ...OUT, byHand: NOW }, 'prepared', 'withdrawOrder'],
  ['… and switched at once', ORDERED, { ...OUT, byHand: NOW, started: 'newer' }, 'confirmed', 'done manual clearOrder'],
  [
    'the build runs on a second chart',
    ORDERED,
    { ...OUT, running: ['Robot_r184', 'Robot_r184'], inPlace: false },
    'prepared',
    'withdrawOrder',
  ],
  [
    '… which cannot follow the order',
    ORDERED,
    { ...answer('failed:no template'), running: ['Robot_r184', 'Robot_r184'], inPlace: false },
    'prepared',
    'clearOrder',
  ],
  [
    '… which has followed the order',
    ORDERED,
    { ...answer('applied'), started: 'newer', running: ['Robot_r184', 'Robot_r190'], inPlace: false },
    'failed',
    'fail clearOrder',
  ],
  ['the trader wants it only without positions', ORDERED, { ...OUT, window: 'flat' }, 'ordered', order],
  ['a log cannot be read', ORDERED, { ...OUT, unread: 'Broker MT5' }, 'ordered', 'withdrawOrder'],
  ['no chart has the engine', ORDERED, { ...OUT, running: [] }, 'ordered', 'withdrawOrder'],
  ['the engine was taken off its chart', ORDERED, { ...OUT, away: true }, 'ordered', 'withdrawOrder'],
  ['… before the order', {}, { ...LOADED, away: true }, 'prepared', 'refreshTemplate'],
  ['… or its terminal is closed, before it has loaded the copy', {}, { away: true }, 'prepared', 'refreshTemplate'],
  ['… after it was started by hand', {}, { ...LOADED, away: true, byHand: NOW - MINUTE }, 'prepared', 'markLogs'],

  ['the newer copy has not started yet', APPLIED, {}, 'applied', ''],
  ['it has started', APPLIED, { started: 'newer' }, 'confirmed', 'done clearOrder'],
  ['it has not after three minutes', { ...APPLIED, ackAt: NOW - 3 * MINUTE - 1 }, {}, 'failed', 'fail clearOrder'],
  ['… while its log cannot be read', { ...APPLIED, ackAt: NOW - 4 * MINUTE }, { logsRead: false }, 'applied', ''],
  [
    '… and the chart file names it',
    { ...APPLIED, ackAt: NOW - 4 * MINUTE },
    { running: ['Robot_r190'] },
    'confirmed',
    'done clearOrder',
  ],
  ['the terminal’s folder is missing', { ...APPLIED, ackAt: 0 }, { terminal: 'missing' }, 'applied', ''],
  [
    'the earlier copy runs again',
    { ...APPLIED, ackAt: NOW - 4 * MINUTE },
    { started: 'older' },
    'failed',
    'fail clearOrder',
  ],

  ['the trader has not applied the template yet', { ...MANUAL, preparedAt: 1 }, {}, 'manual', 'refreshTemplate'],
  ['the trader has', MANUAL, { started: 'newer' }, 'confirmed', 'done clearOrder'],
  ['a failure that nobody knows of', { state: 'failed', note: 'x' }, {}, 'failed', 'fail clearOrder'],
  ['a failure that was told', { state: 'failed', told: true }, {}, 'failed', ''],
];
for (const [name, pending, facts, next, effects] of cases)
  test(`${pending.state ?? 'prepared'}: ${name}`, () => {
    const step = nextStep({ ...PENDING, ...pending }, { ...FACTS, ...facts }, NOW);
    const did = step.effects.map((effect) => (effect.do === 'event' ? effect.kind : effect.do));
    assert.deepEqual([typeof step.next === 'string' ? step.next : step.next.state, did.join(' ')], [next, effects]);
  });

test('what the trader reads of an update’s end', () => {
  const text = (pending: Partial<Pending>, facts: Partial<Facts>) => {
    const { effects } = nextStep({ ...PENDING, ...pending }, { ...FACTS, ...facts }, NOW);
    return effects.flatMap((effect) => (effect.do === 'event' ? effect.text : []))[0];
  };
  assert.equal(
    text({ ...APPLIED, dropped: ['InpA', 'InpB'] }, { started: 'newer' }),
    'Engine updated to release 1.90 on XAUUSD (Robot_r190). Inputs no longer used: InpA, InpB.',
  );
  const failed = (what: string) =>
    `Engine update to release 1.90 did not complete on its chart: ${what}. Check the chart in MetaTrader 5.`;
  assert.equal(
    text({ ...ORDERED, symbol: '' }, answer('failed:no template')),
    failed('MetaTrader 5 could not apply the template (no template)'),
  );
  assert.equal(text({ state: 'failed', symbol: '' }, {}), failed('unknown reason'));
});

test('an order’s deadline is the next weekend open, and none where the engine waits for its positions', () => {
  const deadline = (now: number, window: Facts['window'] = 'weekend') => {
    const { next } = nextStep(PENDING, { ...FACTS, ...LOADED, window }, now);
    return (next as Pending).deadline;
  };
  const open = (day: number) => Date.UTC(2026, 0, day, 22) / SECOND;
  assert.deepEqual([deadline(NOW), deadline(NOW + MINUTE), deadline(NOW, 'flat')], [open(4), open(11), 0]);
});

test('a clock that was set back does not hold an update up', () => {
  const ahead = { preparedAt: NOW + 60 * MINUTE, orderedAt: NOW + 61 * MINUTE, state: 'ordered' } as const;
  assert.equal(
    (nextStep({ ...PENDING, ...ahead }, { ...FACTS, ...answer('applied', NOW) }, NOW).next as Pending).state,
    'applied',
  );
});
