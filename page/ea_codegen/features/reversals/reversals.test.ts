import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Bar, Trial } from '../../../../tools/mql5_check';
import { quiet, runTrial, sourceForTrials, told } from '../../testing';

const source = sourceForTrials();
const NETTING: Trial['settings'] = { account: 'netting' };
const ONE_SIDED = { IsOneSided: true };

/** The price rises after the first tick of the bar at 05:05. */
const bars: Bar[] = [...quiet(1), [2000, 2010, 2000, 2010], ...quiet(2, 2010)];
const run = (inputs: Trial['inputs'], settings: Trial['settings'] = {}) =>
  runTrial(source, { bars, inputs: { Entries: 'BUY 05:00,SELL 05:05', ...inputs }, settings });

test('a strategy turns round within the M5 bar also where BUY and SELL cannot be open together', async () => {
  const cases: [inputs: Trial['inputs'], settings: Trial['settings'], ...turn: string[]][] = [
    [{ Exits: '05:05' }, NETTING, '05:05 out sell', '05:05 in sell'],
    [{ Exits: '05:05', ...ONE_SIDED }, {}, '05:05 out sell', '05:05 in sell'],
    // The terminal still lists the closed trade for a moment
    [{ Exits: '05:05' }, { ...NETTING, 'late-list': 1 }, '05:05 out sell', '05:06 in sell'],
    [{ Exits: '05:05', Refusals: '05:05-05:07' }, NETTING, '05:07 out sell', '05:07 in sell'],
    // A half of the trade is still open, but not listed
    [
      { Exits: '05:05', HalfFills: '05:05-05:06', BlankByOrders: true },
      ...([NETTING, '05:05 out sell', '05:06 out sell', '05:06 in sell'] as const),
    ],
    // By then the signal is old
    [{ Exits: '05:05', Refusals: '05:05-05:08' }, { ...NETTING, 'late-list': 1 }, '05:08 out sell'],
    [{ Exits: '05:05', Refusals: '05:05-05:10' }, NETTING],
    [{ Exits: '05:10' }, NETTING, '05:10 out sell'],
    // The broker has refused the entry for another reason
    [{ Exits: '05:05', Rejections: '05:05-05:06', Refusals: '05:05-05:06' }, {}, '05:06 out sell'],
    // Its target has closed the BUY, not the exit rules
    [{ BuyTakeProfit: 500 }, NETTING, '05:07 out sell'],
  ];
  for (const [inputs, settings, ...turn] of cases) {
    const events = await run(inputs, settings);
    assert.deepEqual(
      told(events, 'deal', 'entry', 'type'),
      ['05:00 in buy', ...turn],
      JSON.stringify([inputs, settings]),
    );
  }
});

test('nothing turns round once a limit has closed everything', async () => {
  const limited = sourceForTrials({ riskManagement: { maxDrawdown: { enabled: true, percent: 0.5 } } });
  const events = await runTrial(limited, {
    bars: [...quiet(1), [2000, 2000, 1990, 1990], ...quiet(1, 1990)],
    inputs: { Entries: 'BUY 05:00,SELL 05:05', Exits: '05:05', Refusals: '05:05-05:07' },
    settings: NETTING,
  });
  assert.deepEqual(told(events, 'deal', 'entry', 'type'), ['05:00 in buy', '05:07 out sell']);
});

test('an entry that a position keeps out is not sent with each price', async () => {
  const cases: [inputs: Trial['inputs'], orders: number][] = [
    [{}, 1],
    // Another program's position stays when ours is closed
    [{ HasStranger: true, Exits: '05:05' }, 2],
  ];
  for (const [inputs, orders] of cases) {
    const events = await run({ ...ONE_SIDED, ...inputs });
    const refused = told(events, 'print', 'text').filter((line) => line.includes('ORDER FAILED'));
    assert.equal(refused.length, orders, JSON.stringify(inputs));
    assert.ok(!told(events, 'deal', 'entry', 'type').includes('05:05 in sell'));
  }
});
