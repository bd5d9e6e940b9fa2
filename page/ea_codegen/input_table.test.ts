import assert from 'node:assert/strict';
import { test } from 'node:test';
import { CB_INPUTS, cbInputsAudit } from './input_table';

test('the audit names every input that differs from the table, in its order', (t) => {
  t.mock.method(console, 'error', () => {});
  const declared = CB_INPUTS.flatMap((row) => (row.available === false ? [] : `input ${row.type} ${row.input}  = 1;`));
  assert.equal(cbInputsAudit(declared.join('\n')), true);
  const source = [
    ...declared.filter((line) => !line.includes('UseBreakEven')),
    'input double LotSize=2;',
    ' input bool UseBreakEven = true;',
    '// input bool UseBreakEven = true;',
    'input string TradeDirection = "BUY";',
    'input double MaxDrawdownPercent = 5;',
  ].join('\n');
  assert.throws(() => cbInputsAudit(source), {
    message: `CB_INPUTS audit FAILED:
  UseBreakEven: declared 0x, expected exactly 1 (emit:always)
  LotSize: declared 2x, expected exactly 1 (emit:always)
  MaxDrawdownPercent: declared 2x, expected 0 or 1 (emit:when — maxDrawdown enabled)
  TradeDirection: declared 1x but table says NOT a Custom Build input — table is stale`,
  });
});
