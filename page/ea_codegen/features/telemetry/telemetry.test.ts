import assert from 'node:assert/strict';
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, test } from 'node:test';
import type { Bar } from '../../../../tools/mql5_check';
import { deals, quiet, runTrial, sourceForTrials } from '../../testing';
import virarModule from '../../testing/virar_stand_in.mqh';
import { virarModule as virar } from '../../virar_module/testing';

const withHedges = { positionManagement: { hedging: { enabled: true } } };
const source = sourceForTrials({ virarModule, ...withHedges });

const folders: string[] = [];
after(() => {
  for (const folder of folders) rmSync(folder, { recursive: true });
});
function newFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), 'telemetry-'));
  folders.push(folder);
  return folder;
}

const linesOf = (folder: string, name: string): string[] => {
  const text = readFileSync(join(folder, 'Files', `${name}_XAUUSD.csv`), 'latin1');
  assert.match(text, /\r\n$/);
  return text.trimEnd().split('\r\n');
};

/** Columns of a file's rows, by their names in the header. */
function columns(folder: string, name: string, ...wanted: string[]): string[] {
  const [header = '', ...rows] = linesOf(folder, name).map((line) => line.split(','));
  for (const row of rows) assert.equal(row.length, header.length);
  return rows.map((row) => wanted.map((column) => row[header.indexOf(column)]).join(' '));
}

/** The BUY loses its stop at 05:02, a signal closes the SELL at 05:10. */
const FALL: Bar[] = [[2000, 2000, 1990, 1990], ...quiet(4, 1990)];
const trades = {
  Entries: 'BUY 05:00,SELL 05:00',
  Exits: '05:10',
  BuyStopLoss: 500,
  SellStopLoss: 2000,
  SellTakeProfit: 3000,
};

test('the files tell why each trade was opened and what closed it', async () => {
  const files = newFolder();
  const settings = { files, 'gmt-offset': 2, commission: 7 };
  await runTrial(source, { bars: FALL, inputs: trades, settings });

  assert.equal(linesOf(files, 'SignalLog')[0]!.split(',').length, 55);
  const entry = [
    'cycle_id',
    'signal_id',
    'timestamp',
    'utc_hour',
    'session',
    'ask',
    'direction_attempted',
    'blocked_by',
  ];
  assert.deepEqual(columns(files, 'SignalLog', ...entry), [
    '1 1 2024.05.06 05:00:00 3 ASIAN 2000.20000 BUY ',
    '1 2 2024.05.06 05:00:00 3 ASIAN 2000.20000 SELL ',
  ]);
  assert.deepEqual(linesOf(files, 'SignalOutcomes'), [
    'cycle_id,signal_id,symbol,direction,pnl,volume,open_time,close_time,hold_minutes,result,reason',
    '1,1,XAUUSD,BUY,-50.70,0.10,2024.05.06 05:00:00,2024.05.06 05:02:30,2,LOSS,sl_hit',
    '1,2,XAUUSD,SELL,97.30,0.10,2024.05.06 05:00:00,2024.05.06 05:10:00,10,WIN,ea_close',
  ]);
  assert.deepEqual(linesOf(files, 'CloseAttribution'), [
    'time,cid,ticket,trigger,action,side,vol_closed,profit_now,open_time,hold_sec,open_price,cur_price,sl,tp,sl_dist_pct,tp_dist_pct,score_at_close,simulated',
    '2024.05.06 05:02:30,1,2,SL_Hit,FULL_CLOSE,BUY,0.10,0.00,1970.01.01 00:00:00,0,0.00000,0.00000,0.00000,0.00000,0.00,0.00,0.00,0',
    '2024.05.06 05:10:00,1,3,Native_Exit_Signal,FULL_CLOSE,SELL,0.10,98.00,2024.05.06 05:00:00,600,2000.00000,1990.20000,2020.00000,1970.00000,-49.00,32.67,0.00,0',
  ]);
  const gates = ['cycles', 'fully_cleared', 'joint_pct', 'Virar.BlockEntries_pass', 'Virar.BlockEntries_block'];
  assert.deepEqual(columns(files, 'GateAudit', ...gates), ['2 0 0.00 2 0']);

  // The next run writes behind these rows, without a second header, and loses none of the rows that it holds back
  const hours = ['05', '06', '07', '08', '09', '10'];
  const times = hours.flatMap((hour) => quiet(12).map((_, bar) => `BUY ${hour}:${String(bar * 5).padStart(2, '0')}`));
  const refused = { Entries: times.join(), Brain_TestAllows: 0, SignalLog_FlushN: 1000 };
  await runTrial(source, { bars: quiet(72), inputs: refused, settings });
  const reasons = columns(files, 'SignalLog', 'blocked_by');
  assert.deepEqual(reasons, ['', '', ...times.map(() => 'Virar.BlockEntries')]);
});

test('the passes of an optimisation write no files', async () => {
  const files = newFolder();
  const pass = sourceForTrials({ virarModule: virar(), ...withHedges });
  const optimised = pass.replaceAll('MQLInfoInteger(MQL_OPTIMIZATION)', 'true');
  const events = await runTrial(optimised, { bars: FALL, inputs: trades, settings: { files } });
  assert.equal(deals(events).length, 4);
  const found = readdirSync(files, { recursive: true, withFileTypes: true });
  assert.deepEqual(
    found.flatMap((entry) => (entry.isFile() ? [entry.name] : [])),
    [],
  );
});

test('a file that cannot be opened never stops a trade', async () => {
  const files = newFolder();
  for (const name of ['SignalLog', 'SignalOutcomes', 'CloseAttribution', 'GateAudit'])
    mkdirSync(join(files, 'Files', `${name}_XAUUSD.csv`), { recursive: true });
  const events = await runTrial(source, { bars: FALL, inputs: trades, settings: { files } });
  assert.deepEqual(deals(events), [
    '05:00 in buy 0.1 2000.2',
    '05:00 in sell 0.1 2000',
    '05:02 out sell 0.1 1995.2',
    '05:10 out buy 0.1 1990.2',
  ]);
});

test('a hedge that opens shortly after a refused attempt is recorded too', async () => {
  const files = newFolder();
  // The second price leaves enough margin
  const prices = [2000, 1999.4, 1999.6, 1999.6];
  await runTrial(sourceForTrials(withHedges), {
    bars: [],
    ticks: ['time,bid,ask', ...prices.map((bid, minute) => `2024.05.06 05:0${minute},${bid},${bid}`)].join('\n'),
    inputs: { Entries: 'BUY 05:00', LotSize: 1, BuyHedgeTriggerLoss: 20 },
    settings: { files, deposit: 4050 },
  });
  assert.deepEqual(columns(files, 'CloseAttribution', 'time', 'ticket', 'trigger', 'side'), [
    '2024.05.06 05:01:00 2 AutoHedge_Open BUY',
    '2024.05.06 05:02:00 2 AutoHedge_Open BUY',
  ]);
});
