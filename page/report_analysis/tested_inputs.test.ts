import assert from 'node:assert/strict';
import { test } from 'node:test';
import { testedInputs } from './tested_inputs';
import type { Settings } from './types';

const LAB: Settings = {
  Source: 'Strategy Lab — Python Engine',
  Engine: 'custom',
  buySL: 250,
  lot: 0.05,
  symbol: 'XAUUSD',
  'riskManagement.maxDailyLoss.enabled': true,
  'riskManagement.maxDailyLoss.type': 'fixed',
  'riskManagement.maxDailyLoss.amount': 500,
  'riskManagement.maxDailyLoss.percent': 2,
  'riskManagement.maxDrawdown.enabled': false,
  'riskManagement.maxDrawdown.percent': 15,
  buyEntryConditions: '[{"timeframe":"M5","indicator":"SMA","component":"Value"}]',
  'indParams.sma.period': 9,
  'indParams.sma.price': 'PRICE_HIGH',
  'indParams.rsi.period': 14,
};

test('a run of the Strategy Lab has the inputs of the Expert Advisor that the same forms make', () => {
  assert.deepEqual(testedInputs(LAB), {
    BuyStopLoss: 250,
    LotSize: 0.05,
    MaxDailyLossAmount: 500,
    SMA_Period: 9,
    SMA_Price: '3',
  });
  const report = { BuyStopLoss: '250', lot: '1' };
  assert.equal(testedInputs(report), report);
});
