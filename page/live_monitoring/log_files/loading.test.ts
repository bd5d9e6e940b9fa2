import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type Listener, newLogs, readFiles } from './loading';

const HEADER =
  'ts,engine,symbol,book,tf,cycle_id,signal_id,side,decision,blocked_by,ticket,confidence,price,spread_pts,reason,regime';
const row = (minute: number, gate = 'Spread') =>
  `2026.01.05 10:${10 + minute}:00,Gold,XAUUSD,S1,M5,${minute},1,BUY,VETO,${gate},,0.7,2650,21,,trend`;
const rows = (from: number, to: number, gate?: string) =>
  Array.from({ length: to - from }, (_, at) => row(from + at, gate));

/** What is known after these decision logs were loaded: "10 rows, 1 bad, trend" */
async function load(...texts: string[]) {
  const logs = newLogs();
  const listener: Listener = {
    progress: () => true,
    loaded: async () => {},
    failed: (_, error) => assert.fail(String(error)),
  };
  await readFiles(
    logs,
    texts.map((text, at) => new File([text], `${at}.csv`)),
    listener,
  );
  const { files, decisions } = logs;
  const regimes = new Set(decisions.candidates.map(({ ti_regime_name }) => ti_regime_name));
  return [files.join(), decisions.rows, decisions.bad, [...regimes].join()];
}

const log = (...lines: string[]) => [HEADER, ...lines].join('\n');

test('two logs are one where one begins with the other; else both count', async () => {
  const [short, long] = [log(...rows(0, 3)), log(...rows(0, 9))];
  const other = log(...rows(0, 3), ...rows(3, 6, 'News'));
  const cases: [what: string, logs: string[], files: string, rows: number][] = [
    ['loaded again', [long, long], '0.csv', 9],
    ['written on', [short, long], '0.csv', 9],
    ['an earlier copy', [long, short], '0.csv', 9],
    ['another test of the same months', [long, other], '0.csv,1.csv', 15],
    ['the same, the shorter one first', [other, long, other, long], '0.csv,1.csv', 15],
    ['tests that differ in their last rows', [log(row(0), row(1)), log(row(0), row(1, 'News'))], '0.csv,1.csv', 4],
    ['a log without rows', [HEADER, short, HEADER], '0.csv,1.csv,2.csv', 3],
  ];
  for (const [what, logs, ...expected] of cases) assert.deepEqual(await load(...logs), [...expected, 0, 'trend'], what);
});

test('a row that was cut when its log was copied counts once, and whole', async () => {
  const [short, long] = [log(...rows(0, 3)), log(...rows(0, 9))];
  for (const cut of [2, 20, 70])
    for (const logs of [
      [short.slice(0, -cut), long],
      [long, short.slice(0, -cut)],
      [short.slice(0, -cut), short],
    ])
      assert.deepEqual(await load(...logs), ['0.csv', logs.includes(long) ? 9 : 3, 0, 'trend'], `${cut}`);
});
