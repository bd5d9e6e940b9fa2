import assert from 'node:assert/strict';
import { test } from 'node:test';
import { monitorOf } from '../testing/terminal_logs';

test('a flood of problems of one kind hides none of another kind, nor another engine’s', () => {
  const { live, sent, write } = monitorOf();
  const flood = (engine: string) =>
    [...'abcdefgh'].map((word) => `10:00:00 ${engine} (XAUUSD,M5) | cannot send ${word}`).join('\n');
  write(`${flood('GOLD')}\n10:00:01 GOLD (XAUUSD,M5) | [HS] DRAWDOWN STOP\n${flood('Silver')}`, { kind: 'experts' });
  assert.equal(live.alerts.length, 17);
  const from = (engine: string) => sent.filter(({ title }) => title.endsWith(engine));
  assert.deepEqual([from('GOLD').length, from('Silver').length], [6, 5]);
  assert.match(from('GOLD').at(-1)!.body, /^The drawdown stop was reached/);
  assert.match(from('Silver').at(-1)!.body, /For the next hour/);
});
