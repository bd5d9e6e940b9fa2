import assert from 'node:assert/strict';
import { test } from 'node:test';
import { runTrial, sourceForTrials, told } from '../../testing';

const off = { enabled: false };
/** Closes at 22:00. Saturday and Sunday are unticked, and nothing else restricts the hours. */
const source = sourceForTrials({
  timeFilters: { london: off, newYork: off, fridayClose: { enabled: true } },
});

/** A Friday and its weekend, on a server whose midnight comes before the market's end. */
const PRICES = [
  ...['10 20:50', '10 20:54', '10 20:55', '10 21:50', '10 21:54', '10 21:55', '10 21:59', '10 22:00', '10 23:59'],
  ...['11 00:30', '12 23:00', '13 00:30'],
];

test('everything closes on Friday while the market is open, and nothing opens before Monday', async () => {
  for (const [hours, closed] of [
    ['00:00-24:00', '22:00'],
    ['00:00-00:00', '22:00'], // midnight, as some brokers write it
    ['01:00-22:01', '22:00'],
    ['00:00-22:00', '21:55'],
    ['00:00-21:00', '20:55'],
    ['00:00-20:15,20:30-22:00', '21:55'],
    ['', '22:00'], // not known yet
  ] as const) {
    const events = await runTrial(source, {
      start: '2024.05.10 00:00',
      bars: [],
      ticks: ['time,bid,ask', ...PRICES.map((time) => `2024.05.${time}:00,2000,2000.2`)].join('\n'),
      inputs: { Entries: 'BUY 20:50,SELL 21:59,BUY 23:59,BUY 00:30,BUY 23:00' },
      settings: { 'trading-hours': hours },
    });
    assert.deepEqual(told(events, 'deal', 'entry'), ['20:50 in', `${closed} out`, '00:30 in'], hours);
    assert.equal(events.findLast(({ event }) => event === 'deal')?.time.slice(0, 10), '2024.05.13');
  }
});
