import assert from 'node:assert/strict';
import { test } from 'node:test';
import { configRows, editedConfig, presetRows, printPreset } from './stored_config';

test('a preset goes back as it was built, but for what was edited', () => {
  const rows = presetRows('; head\r\n\r\nInpRisk=1.50\r\nInpTag=a=b\nno line\n=5\nInpLots = 0.10 \nInpRisk=2\n');
  assert.equal(printPreset(rows, new Map()), 'InpRisk=1.50\nInpTag=a=b\nInpLots=0.10\nInpRisk=2\n');
  const edits = new Map([['InpRisk', '1.5']]);
  assert.equal(printPreset(rows, edits), 'InpRisk=1.5\nInpTag=a=b\nInpLots=0.10\nInpRisk=1.5\n');
});

const CONFIG = {
  _version: 2,
  manual: { onTick: 'if(x) return;' },
  risk: { enableDD: false, ddPercent: 15, note: null },
  basic: { symbol: 'XAUUSD', sellSL: '1600', nested: { a: 1 } },
  candle: { patterns: ['Doji'] },
  brain: { on: true },
};

test('the rows of a configuration stand in order, without its own code and retired groups', () => {
  assert.deepEqual(
    configRows(CONFIG).map(({ key, value }) => `${key}=${value}`),
    [
      'basic.nested.a=1',
      'basic.sellSL=1600',
      'basic.symbol=XAUUSD',
      'candle.patterns=["Doji"]',
      'risk.ddPercent=15',
      'risk.enableDD=false',
      'risk.note=null',
    ],
  );
});

test('edited switches and lists keep their type, figures are left to the forms, and all other values stay', () => {
  const edits = {
    'risk.enableDD': 'true',
    'risk.ddPercent': '10.5',
    'basic.sellSL': '1319',
    'basic.nested.a': 'many',
    'candle.patterns': '[]',
    'risk.note': 'null',
    'manual.onTick': 'return;',
  };
  assert.deepEqual(editedConfig(CONFIG, new Map(Object.entries(edits))), {
    ...CONFIG,
    risk: { enableDD: true, ddPercent: '10.5', note: null },
    basic: { symbol: 'XAUUSD', sellSL: '1319', nested: { a: 'many' } },
    candle: { patterns: [] },
  });
  const notJson = editedConfig(CONFIG, new Map([['candle.patterns', '[Doji']]));
  assert.deepEqual(notJson.candle, { patterns: '[Doji' });
});
