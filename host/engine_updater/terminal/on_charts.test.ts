import assert from 'node:assert/strict';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { makeTerminal } from '../../../tools/terminal/data_folder';
import { createTerminal } from '../../../tools/terminal/terminal';
import { findTerminals } from '../../terminal_discovery/search';
import { createChartLog, isAtRest } from './on_charts';

const root = mkdtempSync(join(tmpdir(), 'on-charts-'));
after(() => rmSync(root, { recursive: true }));

test('charts count as they are: those in files, and those that the terminal has loaded since its last start', async () => {
  const clock = { now: Date.UTC(2026, 0, 10, 12) };
  const DAY = 24 * 60 * 60_000;
  const terminal = createTerminal(makeTerminal(root), () => clock.now);
  const [found] = findTerminals({ platform: 'linux', home: root, env: {} }, [terminal.folder]);
  const log = createChartLog(() => clock.now);
  const rests = (now = clock.now) => isAtRest(found!, log, now);
  const loaded = async () => (await log(found!)).experts.map(({ name, symbol }) => `${name} ${symbol}`);

  terminal.attach('Saved', [], 'EURUSD');
  assert.deepEqual([await rests(), await rests(clock.now + 3 * DAY)], [true, false]);
  const unread = async () => ({ experts: [], left: [], changes: 0, whole: false });
  assert.equal(await isAtRest(found!, unread, clock.now), false, 'the Journal may tell of other charts');
  terminal.attach('Bitcoin', [], 'BTCUSD');
  assert.equal(await rests(), false, 'by its file alone');
  rmSync(join(terminal.folder, 'MQL5/Profiles/Charts/Default/chart02.chr'));

  terminal.start();
  const say = (message: string) => terminal.log('journal', 'Experts', `expert ${message}`);
  say('Trend(1) (BTCUSD,M5) loaded successfully');
  say('Trend(1) (EURUSD,H1) loaded successfully');
  assert.equal(await rests(), false);
  // Its chart was switched to another symbol and timeframe.
  say('Trend(1) (EURUSD,M5) removed');
  assert.deepEqual(await loaded(), ['Trend(1) BTCUSD']);
  clock.now += DAY;
  say('Grid (GOLD,M5) loaded successfully');
  assert.deepEqual(await loaded(), ['Trend(1) BTCUSD', 'Grid GOLD']);
  const { experts } = await createChartLog(() => clock.now)(found!);
  assert.equal(experts.length, 2, 'the terminal has started on the day before');
  terminal.close();
  terminal.start();
  assert.deepEqual([await loaded(), await rests()], [[], true]);
});
