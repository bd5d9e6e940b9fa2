import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { PatchRecord } from '../../mql_tools/source/changes/patch_record';
import type { BlueprintPatch } from '../value_patch';
import { adaptLogChangesToBlueprint, dedupBlueprintPatches } from './from_logs';

const fromLogs = (id: string, more: Partial<PatchRecord> = {}) =>
  ({
    ...{ id, desc: id, confidence: 72, enabled: true, priority: 'high', source: 'intelligence-log' },
    evidence: { kind: '', summary: `logs on ${id}`, stats: {} },
    ...more,
  }) as PatchRecord;

test('the Blueprint takes over values that are switched on, each input once', () => {
  const code = { param: 'Stop', oldCode: 'input int  Stop = 0; // off', newCode: 'input int  Stop = 300;' };
  const value: Partial<PatchRecord> = { patch_type: 'value_change', ...code };
  const adapted = adaptLogChangesToBlueprint([
    fromLogs('stop', value),
    fromLogs('spread', { ...value, param: 'Spread' }),
    fromLogs('off', { ...value, enabled: false }),
    fromLogs('hours', { ...value, patch_type: 'additive' }),
    fromLogs('report', { ...value, source: 'standard' }),
  ]);
  const stop = { param: 'Stop', from: '0', to: '300', code: 'Stop = 300;', priority: 'h' };
  const shown = adapted.map(({ param, from, to, code, priority }) => ({ param, from, to, code, priority }));
  assert.deepEqual(shown, [stop, { ...stop, param: 'Spread', code: 'Spread = 300;' }]);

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
