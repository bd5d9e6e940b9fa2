import assert from 'node:assert/strict';
import { test } from 'node:test';
import { tipOf } from '.';

test('what no EA takes ends with the remark that says so, its settings too', () => {
  for (const id of ['enableMaxWeeklyLoss', 'maxWeeklyLoss', 'minMoveAt50', 'sellHedgeTimeLimitHours'])
    assert.ok(tipOf(id)?.endsWith(' Not in the generated EA.'), id);
  assert.ok(tipOf('b4-min-conf')?.endsWith(' The generated EA has no such threshold.'));
  assert.ok(!tipOf('maxDailyLossAmount')?.includes('Not in'));
});
