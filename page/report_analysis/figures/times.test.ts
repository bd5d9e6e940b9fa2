import assert from 'node:assert/strict';
import { test } from 'node:test';
import { trades } from '../testing/sample_trades';
import { byFineHold, byHold, bySession, byWeekday, timeFindings } from './times';

test('a trade counts in every session that was open', () => {
  const open = (hour: number) =>
    bySession(trades([{ hour }]))
      .filter(({ n }) => n)
      .map(({ session }) => session.name)
      .join();
  assert.deepEqual([7, 13, 22, 10, 6].map(open), [
    'Tokyo,London',
    'London,New York',
    'Sydney',
    'London',
    'Sydney,Tokyo',
  ]);
});

test('holding times: a bound opens the next bucket; only the coarse buckets take everything', () => {
  const list = trades([15, 1440, 4.9, 99999, Number.NaN].map((hold_min) => ({ hold_min })));
  const filled = (groups: { n: number; key: { label: string } }[]) =>
    groups.filter(({ n }) => n).map(({ n, key }) => `${n} ${key.label}`);
  assert.deepEqual(filled(byHold(list)), ['1 <15 min', '1 15–60 min', '3 >24 hr']);
  assert.deepEqual(filled(byFineHold(list)), ['1 < 5 min', '1 15–30 min', '1 > 24 hr']);
});

test('hours and days worth a word', () => {
  const at = (hour: number, dow: string, ...pnls: number[]) => pnls.map((pnl) => ({ hour, dow, pnl }));
  const { toxic, best, weakDays, worst } = timeFindings(
    trades([
      ...at(3, 'Mon', -1, -1, -1),
      ...at(4, 'Tue', -50, -50),
      ...at(5, 'Sat', -1, -1, -1, -1, -1),
      ...at(6, 'Wed', 1, -1, -1, -1, -1),
      ...at(9, 'Thu', 5, 5, -1),
      ...at(10, 'Fri', 5, 5),
    ]),
  );
  const keys = (groups: { key: unknown }[]) => groups.map(({ key }) => key);
  assert.deepEqual([keys(toxic), keys(best), keys(weakDays), worst!.key], [[3, 5], [9], ['Wed'], 4]);
  assert.equal(timeFindings(trades([{ pnl: 1 }])).worst, undefined);
  assert.equal(
    byWeekday(trades([{ dow: 'Sat' }])).reduce((sum, { n }) => sum + n, 0),
    0,
  );
});
