import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Pending } from '../records';
import { AT_REST, afterClosing, begin, type Restart, type RestartFacts, restart } from './restart';

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const NOW = 1000 * HOUR;

const update = (to: string): Pending => ({
  from: 'Robot',
  to,
  template: '',
  release: '1.90',
  term: 't:1',
  symbol: 'XAUUSD',
  rel: [],
  dropped: [],
  follow: false,
  preparedAt: 0,
  orderedAt: 0,
  ackAt: 0,
  state: 'prepared',
});
const [R190, R191] = [update('Robot_r190'), update('Robot_r191')];

const FACTS: RestartFacts = { label: 'MT5', waiting: [R190], mayByItself: false, running: 'yes', started: false };
const MAY = { toAsk: R190, mayByItself: true };
const AWAY = { mayByItself: true };
const ASKED: Restart = { ...AT_REST, stage: 'asked', about: R190 };
const ANNOUNCED: Restart = { ...ASKED, byItself: true, due: NOW };
const BEGUN = begin(ASKED, R190);
const ALONE = begin(ASKED, R190, true);
const CLOSING: Restart = { ...BEGUN, stage: 'closing', closedFor: R190.to };
const LATE: Restart = { ...CLOSING, stage: 'late' };
const STARTING: Restart = { ...CLOSING, stage: 'starting' };

/** The next stage comes with "by itself" or the minutes without a question. */
const cases: [name: string, state: Restart, facts: Partial<RestartFacts>, next: string, effects: string][] = [
  ['nothing to load', AT_REST, {}, 'quiet', ''],
  ['an update waits for it', AT_REST, { toAsk: R190 }, 'asked', 'info ask'],
  ['… in a closed market', AT_REST, MAY, 'asked by itself', 'info ask'],
  ['… for which it was closed before', { ...AT_REST, closedFor: R190.to }, MAY, 'asked', 'info ask'],
  ['"Later" was a short while ago', { ...AT_REST, quietUntil: NOW + MINUTE }, { toAsk: R190 }, 'quiet 1', ''],
  [
    '… before the clock was set back',
    { ...AT_REST, quietUntil: NOW + 361 * MINUTE },
    { toAsk: R190 },
    'asked 361',
    'info ask',
  ],

  ['no answer', ASKED, {}, 'asked', ''],
  ['"Later"', ASKED, { answer: 'later' }, 'quiet 360', ''],
  ['"Restart now"', ASKED, { answer: 'now' }, 'begun', ''],
  ['"Restart now" for an update that is gone', ASKED, { answer: 'now', waiting: [R191] }, 'quiet', ''],
  ['no answer until the weekend', ASKED, MAY, 'asked by itself', 'info ask'],
  ['… for which it was closed before', { ...ASKED, closedFor: R190.to }, MAY, 'asked', ''],
  ['the trader has restarted it himself', ASKED, { waiting: [] }, 'quiet', ''],
  ['the question could not be shown', ASKED, { answer: 'unseen' }, 'quiet', ''],
  [
    '… but the restart comes by itself',
    { ...ANNOUNCED, due: NOW + 1 },
    { answer: 'unseen', ...MAY },
    'asked by itself',
    '',
  ],
  ['ten minutes without an answer', ANNOUNCED, MAY, 'begun by itself', ''],
  ['… in which the engine has left its chart', ANNOUNCED, AWAY, 'quiet', ''],
  ['… and may come back in time', { ...ANNOUNCED, due: NOW + 1 }, AWAY, 'asked by itself', ''],
  ['… while the computer slept into an open market', ANNOUNCED, { toAsk: R190 }, 'asked', 'info ask'],

  ['it has started meanwhile', BEGUN, { started: true }, 'quiet', ''],
  ['it does not run', BEGUN, { running: 'no' }, 'quiet 10', ''],
  ['nobody can tell whether it runs', BEGUN, { running: 'unclear' }, 'quiet 360', 'manual'],
  ['it runs', BEGUN, {}, 'closing', 'info close'],
  ['the market has opened', ALONE, {}, 'quiet', ''],
  ['the market is closed', ALONE, MAY, 'closing by itself', 'info close'],

  ['it still runs', CLOSING, {}, 'closing', ''],
  ['it still runs after 90 seconds', { ...CLOSING, looks: 44 }, {}, 'late', 'fail'],
  ['it has ended', CLOSING, { running: 'no' }, 'starting', 'start'],

  ['it still runs', LATE, {}, 'late', ''],
  ['it has ended by now', LATE, { running: 'no' }, 'starting', 'info start'],
  ['the trader has restarted it', LATE, { started: true }, 'quiet', 'seen'],
  ['it still runs after ten minutes', { ...LATE, looks: 59 }, {}, 'quiet 60', ''],

  ['its Journal says nothing yet', STARTING, {}, 'starting', ''],
  ['it runs again', STARTING, { started: true }, 'quiet', 'seen info'],
  ['not seen after two minutes', { ...STARTING, looks: 59 }, {}, 'quiet 60', 'seen fail'],
];
for (const [name, state, facts, expected, effects] of cases)
  test(`${state.stage}: ${name}`, () => {
    const { next, effects: done } = restart(state, { ...FACTS, ...facts }, NOW);
    const quiet = Math.max(0, next.quietUntil - NOW) / MINUTE;
    const stage = [next.stage, next.byItself && 'by itself', quiet].filter(Boolean).join(' ');
    assert.deepEqual(
      [stage, done.map((effect) => (effect.do === 'event' ? effect.kind : effect.do)).join(' ')],
      [expected, effects],
    );
    assert.equal(next.closedFor, next.stage === 'closing' ? R190.to : state.closedFor, 'it is closed by itself once');
  });

test('a terminal that was left closed starts within ten minutes, and is reported later', () => {
  const watch = [
    [1, 'no', false, 'start'],
    [1, 'no', true, 'forget'],
    [10 * MINUTE, 'no', false, 'missing'],
    [9 * MINUTE, 'yes', false, 'watch'],
    [-9 * MINUTE, 'yes', false, 'watch'],
    [10 * MINUTE, 'yes', false, 'forget'],
    [23 * HOUR, 'unclear', false, 'watch'],
    [24 * HOUR, 'unclear', false, 'forget'],
  ] as const;
  for (const [age, running, started, expected] of watch)
    assert.equal(afterClosing(age, { running, started }), expected, `${running} ${age}`);
});
