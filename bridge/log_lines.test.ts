import assert from 'node:assert/strict';
import { test } from 'node:test';
import { buildRoot, isEngineStart, isTerminalStart, splitLine } from './log_lines';

test('a day log’s line has its columns, and a start is told from what looks like one', () => {
  const started = 'NO\t0\t11:25:13.307\tTerminal\tMetaTrader 5 EXNESS x64 build 5200 started for Exness';
  const line = splitLine(started)!;
  assert.deepEqual([line.time, line.source], ['11:25:13.307', 'Terminal']);
  assert.equal(splitLine('NO\t0\t11:25:13.307\tTrend (US30.cash,M5)\ta\tb')!.message, 'a\tb');
  for (const other of ['', 'text', '2025.12.31 11:25:13\tTerminal\tstarted for', '\t\t\t\t'])
    assert.equal(splitLine(other), undefined, other);

  assert.ok(isTerminalStart(line));
  for (const other of ['11:00:00\tTerminal\texit with code 0', '11:00:00\tTrend (EURUSD,M5)\tstarted for testing'])
    assert.ok(!isTerminalStart(splitLine(`NO\t0\t${other}`)!), other);
});

test('engines say in their own ways that they are ready', () => {
  const cases: [string, boolean][] = [
    ['ENGINE SESSION: v5 on XAUUSD', true],
    ['[ZT-V5-12]  ENGINE  SESSION: v5 (ZT-7 note)', true],
    ['QV-Roruduzev v7-Multi-Portfolio Engine - 3.5', true],
    ['QV-Roruduzev v5-Multi-Portfolio Engine - 3.5', false],
    ['expert Trend (EURUSD,M5) loaded successfully', false],
    ['the last ENGINE SESSION: none', false],
  ];
  for (const [message, expected] of cases) assert.equal(isEngineStart(message), expected, message);
});

test('the copies of a build share their root', () => {
  const names = ['Trend', 'Trend_r184', 'Trend_R190b', 'Trend_r184bc', 'Trend_r', 'DHL(1)_r2'];
  assert.deepEqual(names.map(buildRoot), ['Trend', 'Trend', 'Trend', 'Trend_r184bc', 'Trend_r', 'DHL(1)']);
});
