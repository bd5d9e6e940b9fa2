import assert from 'node:assert/strict';
import { test } from 'node:test';
import { trades } from '../testing/sample_trades';
import type { Trade } from '../types';
import { byDay, byFineHold, byHold, bySession, timeFindings } from './times';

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
      ...at(23, 'Thu', 9),
    ]),
  );
  const keys = (groups: { key: unknown }[]) => groups.map(({ key }) => key);
  assert.deepEqual([keys(toxic), keys(best), keys(weakDays), worst!.key], [[3, 5], [9], ['Wed'], 4]);
  assert.equal(timeFindings(trades([{ pnl: 1 }])).worst, undefined);
  const days = (dow: string) => byDay(trades([{ dow }])).map(({ key, n }) => key + n);
  assert.deepEqual(days('Fri').join(), 'Mon0,Tue0,Wed0,Thu0,Fri1');
  assert.deepEqual(days('Sun').join(), 'Mon0,Tue0,Wed0,Thu0,Fri0,Sun1');
});

test('one filter for lost hours, whichever saves more, and the eight best hours', () => {
  const at = (hour: number, ...pnls: number[]) => pnls.map((pnl) => ({ hour, pnl }));
  const filter = (...list: Partial<Trade>[][]) => {
    const { worst, blocksWorst, outsideDay, toxic } = timeFindings(trades([...at(12, 50), ...list.flat()]));
    return [toxic.map(({ key }) => key).join(), blocksWorst ? worst!.key : 'none', outsideDay?.net ?? 'none'];
  };
  const worst = at(4, 9, 9, -90);
  const cases: [what: string, filter: unknown[], expected: unknown[]][] = [
    ['the worst hour, where the others outside the day earned', filter(worst, at(5, 40)), ['', 4, 'none']],
    ['no quiet hour where all of them earned together', filter(worst, at(5, 80)), ['', 'none', 'none']],
    ['no busy hour: one is always the worst', filter(at(9, 9, 9, -90), at(5, -5, -5, 5)), ['', 'none', 'none']],
    ['the day, where they lost as well', filter(worst, at(5, -9)), ['', 'none', -81]],
    ['also with the worst hour inside of it', filter(at(9, 9, 9, -90), at(5, -50), at(6, -50, -1)), ['', 'none', -101]],
    ['no hour of two trades', filter(at(4, 9, -90), at(5, 40)), ['', 'none', 'none']],
    ['hours with hardly a winner count together', filter(worst, at(3, -9, -9, -9), at(6, 5)), ['3', 4, 'none']],
    ['the day takes them in', filter(worst, at(3, -9, -9, -9), at(6, -5), at(8, -1, -1, -1)), ['8', 'none', -104]],
  ];
  for (const [what, found, expected] of cases) assert.deepEqual(found, expected, what);

  // What earned lies outside the day, too: nothing would be left but losses.
  const earnsAtNight = [at(3, 10, -30, -30), at(4, 10, -30, -30), at(5, 10), at(12, -1)].flat();
  assert.equal(timeFindings(trades(earnsAtNight)).outsideDay, undefined);

  const earning = Array.from({ length: 12 }, (_, hour) => at(hour, 5, 5, hour)).flat();
  assert.equal(
    timeFindings(trades(earning))
      .best.map(({ key }) => key)
      .join(),
    '4,5,6,7,8,9,10,11',
  );
});
