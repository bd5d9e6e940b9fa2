import assert from 'node:assert/strict';
import { test } from 'node:test';
import { addRow } from './add_row';
import { buildDataset } from './dataset';
import { newDecisions } from './decisions';
import { type JoinedTrade, joinTrades } from './join';

/** "10:00:00 BUY VETO SpreadGuard" as an engine's row. */
function row(short: string, { book = 'S1', ticket = '', symbol = 'XAUUSD', reason = '' } = {}): string {
  const [time, side, decision, gate = ''] = short.split(' ');
  return `2026.01.05 ${time},Gold,${symbol},${book},M5,7,1,${side},${decision},${gate},${ticket},0.71,2650.5,21,${reason},trend`;
}

function read(...rows: string[]) {
  const log = newDecisions();
  for (const line of rows) addRow(log, line);
  return log;
}

const trade = (time: string, dir: string, pnl: number, more: Partial<JoinedTrade> = {}): JoinedTrade => ({
  entry_time: `2026.01.05 ${time}`,
  dir,
  pnl,
  ...more,
});

test('an opened signal finds its trade by ticket, else by time', async () => {
  const trades = [
    trade('09:59:30', 'buy', 1),
    trade('10:00:30', 'buy', 2),
    trade('10:00:00', 'sell', 3),
    trade('18:00:00', 'buy', 4, { position_id: 77 }),
  ];
  const cases: [row: string, outcome: [number, string] | undefined][] = [
    [row('10:00:00 BUY OPENED', { ticket: '77' }), [4, 'ticket']],
    [row('10:00:00 BUY OPENED', { ticket: '5' }), [1, 'proxy']],
    [row('10:00:01 BUY OPENED'), [2, 'proxy']],
    [row('10:02:30 BUY OPENED'), [2, 'proxy']],
    [row('10:02:31 BUY OPENED'), undefined],
    [row('10:00:00 SELL OPENED'), [3, 'proxy']],
  ];
  for (const [line, expected] of cases) {
    const [outcome] = await joinTrades(read(line), trades);
    assert.deepEqual(outcome && [outcome.pnl, outcome.joined], expected, line);
  }
});

test('after a block, what the same book opened next within the hour is told', async () => {
  const follows = async (...opened: string[]) => {
    const log = read(row('10:00:00 BUY VETO Spread'), ...opened);
    await joinTrades(log, [trade('10:59:00', 'buy', 5), trade('11:01:00', 'buy', 6), trade('10:30:00', 'sell', 7)]);
    const { followN, followPnl } = log.gates.get('Spread')!;
    return [followN, followPnl];
  };
  assert.deepEqual(await follows(row('10:59:00 BUY OPENED')), [1, 5]);
  assert.deepEqual(await follows(row('11:01:00 BUY OPENED')), [0, 0]);
  // Another log, of an earlier day's start, may come first.
  assert.deepEqual(await follows(row('09:00:00 BUY OPENED'), row('10:59:00 BUY OPENED')), [1, 5]);
  const others = [
    row('10:30:00 SELL OPENED'),
    row('10:59:00 BUY OPENED', { book: 'S2' }),
    row('10:59:00 BUY OPENED', { symbol: 'EURUSD' }),
  ];
  assert.deepEqual(await follows(...others), [0, 0]);
});

test('rows that no engine writes are counted, and the others are handed on', () => {
  const addon = (what: string, reason = '') => row(`10:00:00 BUY ${what}`, { reason });
  const log = read(
    row('10:00:00 BUY NONE'),
    row('10:00:00 BUY ERROR'),
    row('10:00:00 BUY OPENED old'),
    row('10:00:00 BUY CLOSED'),
    row('10:00:00 BUY NONE', { reason: 'one, two' }),
    row('soon BUY NONE'),
    addon('ADDON_OPENED', 'dip_min_lot'),
    addon('ADDON_REFUSED'),
    addon('ADDON_SAFEGUARD MinLotOn'),
  );
  const { rows, bad, badExamples, addons, byDecision } = log;
  assert.deepEqual([rows, bad, badExamples.length, byDecision.NONE], [3, 3, 2, 1]);
  assert.deepEqual(addons, { rows: 3, opened: 1, minLot: 1, refused: new Map([['Guard', 1]]), on: 1, off: 0 });
  const { ready, schema, data } = buildDataset(log, []);
  assert.deepEqual([ready, schema], [true, { hasBlockedBy: true }]);
  assert.deepEqual(
    data!.signalLog.map(({ blocked_by, utc_hour, ai_confidence }) => [blocked_by, utc_hour, ai_confidence]),
    [
      ['ERROR', 10, 0.71],
      ['', 10, 0.71],
    ],
  );
  assert.equal(buildDataset(read(row('10:00:00 BUY NONE')), []).ready, false);
});
