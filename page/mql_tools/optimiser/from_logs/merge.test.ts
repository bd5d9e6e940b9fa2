import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { PatchRecord } from '../state';
import { adaptLogChangesToBlueprint, type BlueprintPatch, dedupBlueprintPatches } from './blueprint';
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

test('the Blueprint takes over values that are switched on, each input once', () => {
  const code = { param: 'Stop', oldCode: 'input int  Stop = 0; // off', newCode: 'input int  Stop = 300;' };
  const value: Partial<PatchRecord> = { patch_type: 'value_change', ...code };
  const adapted = adaptLogChangesToBlueprint([
    fromLogs('stop', value),
    fromLogs('spread', { ...value, param: 'Spread' }),
    fromLogs('off', { ...value, enabled: false }),
    fromLogs('hours', { ...value, patch_type: 'additive' }),
    change('report', value),
  ]);
  const stop = { param: 'Stop', from: '0', to: '300', code: 'Stop = 300;', priority: 'h' };
  const shown = adapted.map(({ param, from, to, code, priority }) => ({ param, from, to, code, priority }));
  assert.deepEqual(shown, [stop, { ...stop, param: 'Spread' }]);

  const own = [
    { param: 'Stop', why: 'first' },
    { param: 'Stop', why: 'last' },
  ] as BlueprintPatch[];
  assert.deepEqual(
    dedupBlueprintPatches(own, adapted).map(({ why, _crossLogged }) => [why, _crossLogged]),
    [
      ['first', undefined],
      ['last\n\n📜 Evidence: logs on stop', true],
      ['spread\n\n📜 Evidence: logs on spread', false],
    ],
  );
});
