import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { PatchRecord } from '../../source/changes/patch_record';
import { mergeProposals } from './merge';

const change = (id: string, more: Partial<PatchRecord> = {}) =>
  ({ id, desc: id, confidence: 72, enabled: true, priority: 'high', ...more }) as PatchRecord;
const fromLogs = (id: string, more: Partial<PatchRecord> = {}) =>
  change(id, { source: 'intelligence-log', evidence: { kind: '', summary: `logs on ${id}`, stats: {} }, ...more });

test('what report and logs both propose becomes one change that tells of both', () => {
  const plan = [change('hours'), change('sure', { param: 'AI' }), change('trail', { oldCode: 'x' }), change('days')];
  const merged = mergeProposals(plan, [
    fromLogs('gate'),
    fromLogs('hours'),
    fromLogs('log_ai', { param: 'AI' }),
    fromLogs('log_ai_too', { param: 'AI' }),
    fromLogs('log_ai_three', { param: 'AI' }),
    fromLogs('log_trail', { oldCode: 'x' }),
  ]);
  assert.deepEqual(
    merged.map(({ id, confidence, _crossLogged }) => [id, confidence, _crossLogged]),
    [
      ['hours', 80, true],
      ['sure', 95, true],
      ['trail', 80, true],
      ['days', 72, undefined],
      ['gate', 72, undefined],
    ],
  );
  assert.equal(merged[0]!.desc, 'hours\n\n📜 Log evidence: logs on hours');
});
