import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type Bar, runExpert } from '../../../../tools/mql5_check';
import { INDICATORS } from '../../../strategy/indicators';
import { arrayName } from '../../conditions/series';
import { MQL_INDICATORS } from '../../indicator_table';
import { probed, sourceWith } from '../../testing';
import { TIMEFRAMES } from '../../timeframes';

/** 100 days of prices that swing, so that no indicator stands still. */
const bars = Array.from({ length: 100 * 1440 }, (_, minute): Bar => {
  const at = (time: number) => 2000 + 50 * Math.sin(time / 9000) + 8 * Math.sin(time / 400) + Math.sin(time / 7);
  const [open, close] = [at(minute), at(minute + 1)].map((price) => Number(price.toFixed(2))) as [number, number];
  return [open, Math.max(open, close) + 0.1, Math.min(open, close) - 0.1, close];
});

test('every component of each indicator has its value on all seven timeframes', async () => {
  const flags = Object.fromEntries(INDICATORS.map(({ flag }) => [flag, true]));
  const arrays = INDICATORS.flatMap(({ value, components }) =>
    TIMEFRAMES.flatMap((timeframe) => components.map((component) => arrayName(value, component, timeframe)!)),
  );
  assert.equal(new Set(arrays).size, 7 * MQL_INDICATORS.flatMap(({ arrays }) => Object.keys(arrays)).length);
  const source = sourceWith({ ...flags, manualGlobalVars: `// ${arrays.join(' ')}` });
  const tests = arrays.map((array) => `    if(MathAbs(${array}[2]) >= 1e9) Print("no value: ${array}");`);
  const printed = await probed(source, `${tests.join('\n')}\n    Print("looked");`, {
    bars,
    minutes: 1,
    start: '2024.01.01 00:00',
    settings: { warmup: bars.length - 10 },
  });
  assert.ok(printed.includes('looked'));
  assert.deepEqual(
    printed.filter((text) => text.startsWith('no value')),
    [],
  );
});

test('own code that looks at the newest 50 bars waits until a young history has them', async () => {
  const names = ['ichi_m5_chikou', 'aroon_m5_up', 'don_m5_upper'];
  const sum = names.map((name) => `for(int i = 0; i < 50; i++) sum += ${name}[i];`);
  const source = sourceWith({ dir: 'BUY', buyEntryManual: `double sum = 0;\n${sum.join('\n')}` });
  const events = await runExpert(source, { bars: bars.slice(0, 90), settings: { symbol: 'XAUUSD' } });
  assert.equal(events.find(({ event }) => event === 'deal' || event === 'fault')?.event, 'deal');
});

test('a typed 0 is a shift, but no period', () => {
  const source = sourceWith({ useAlligator: true, indParams: { alligator: { jawPeriod: 0, jawShift: 0 } } });
  assert.match(source, /^input int Alligator_JawPeriod = 13;.*\ninput int Alligator_JawShift = 0;/m);
});
