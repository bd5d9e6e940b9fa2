import assert from 'node:assert/strict';
import { test } from 'node:test';
import { printDocument } from '../../app/QV_Generator_Analyser/document';
import { TIPS, tipOf } from '../../page/help_support/tips';
import { MARKUP } from '../../page/markup';

const document = printDocument(MARKUP);
const keys = Object.values(TIPS).flatMap((tips) => Object.keys(tips));

test('every tip stands at a control, and no control has two', () => {
  assert.equal(new Set(keys).size, keys.length);
  const isThere = (key: string) => {
    const [name, value] = key.split(':');
    return document.includes(value ? ` name="${name}" value="${value}"` : ` id="${key}"`);
  };
  assert.deepEqual(
    keys.filter((key) => !isThere(key)),
    [],
  );
});

test('what no EA takes ends with the remark that says so, its settings too', () => {
  for (const id of ['enableMaxWeeklyLoss', 'maxWeeklyLoss', 'minMoveAt50', 'sellHedgeTimeLimitHours'])
    assert.ok(tipOf(id)?.endsWith(' Not in the generated EA.'), id);
  assert.ok(tipOf('b4-min-conf')?.endsWith(' The generated EA has no such threshold.'));
  assert.ok(!tipOf('maxDailyLossAmount')?.includes('Not in'));
});
