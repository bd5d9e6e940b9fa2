import assert from 'node:assert/strict';
import { test } from 'node:test';
import { fillTemplate, literal, numberLiteral, oneLine } from './mql';

test('text from outside stays text', () => {
  assert.equal(literal('"My Indicators/Trend"'), '"My Indicators/Trend"');
  assert.equal(literal('say "buy"\n" + Order('), '"say \\"buy\\" \\" + Order("');
  assert.equal(literal('C:\\Trend\\'), '"C:\\\\Trend\\\\"');
  assert.equal(oneLine('Payrolls\r\nOrderSend(); \\'), 'Payrolls OrderSend();');
  assert.equal(oneLine('Buy exit or sell  entry condition'), 'Buy-exit or sell-entry condition');
});

test('numbers stand as typed, but never with an exponent', () => {
  const cases = { '0.80': '0.80', ' -12 ': '-12', '007': '7', '1e-3': '0.001', '2.5e2': '250', '.5': '.5' };
  for (const [typed, written] of Object.entries(cases)) assert.equal(numberLiteral(typed), written);
  assert.equal(numberLiteral(1e-7), '0.0000001');
  for (const wrong of ['', '1,5', '1e99', 'lot', Number.NaN, Number.POSITIVE_INFINITY])
    assert.throws(() => numberLiteral(wrong), /is not a number/);
});

test('a place alone on its line takes its lines along, or its whole line away', () => {
  const template = '{\n    {{code}}\n    {{nothing}}\n    f({{value}});\n}';
  const code = 'int a[2][2] = {{1}, {2}};\n\nif(a)\n    b();';
  assert.equal(
    fillTemplate(template, { code, nothing: '', value: '{{code}}' }),
    '{\n    int a[2][2] = {{1}, {2}};\n\n    if(a)\n        b();\n    f({{code}});\n}',
  );
  assert.throws(() => fillTemplate('{{missing}}', {}), /missing/);
});
