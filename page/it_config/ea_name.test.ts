import assert from 'node:assert/strict';
import { test } from 'node:test';
import { itSlugRegClaim, itSlugRegHas } from './ea_name';

let stored = '';
Object.assign(globalThis, {
  localStorage: {
    getItem: () => stored,
    setItem(key: string, text: string) {
      if (key === 'ulvr_it_slug_registry') stored = text;
    },
  },
});

function claim(registry: string, times = 1) {
  stored = registry;
  for (let n = 0; n < times; n++) itSlugRegClaim('T1');
  return JSON.parse(stored);
}

test('the registry of names counts claims and survives damage', () => {
  const { T1 } = claim('{"T1":{"firstSeen":"2026-01-01T00:00:00.000Z","lastBaked":"","count":1}}', 2);
  assert.equal(T1.firstSeen, '2026-01-01T00:00:00.000Z');
  assert.equal(T1.count, 3);
  assert.match(T1.lastBaked, /^\d{4}-\d\d-\d\dT[\d:.]+Z$/);
  assert.deepEqual([itSlugRegHas('T1'), itSlugRegHas('toString'), itSlugRegHas('')], [true, false, false]);
  for (const damaged of ['no JSON', 'null', '[1,2]', '5', '"text"']) {
    const registry = claim(damaged);
    assert.deepEqual(Object.keys(registry), ['T1'], damaged);
    assert.equal(registry.T1.count, 1, damaged);
  }
  for (const record of ['null', '7', '{"count":"x"}']) assert.equal(claim(`{"T1":${record}}`).T1.count, 2);
});
