import assert from 'node:assert/strict';
import { test } from 'node:test';
import { probed, quiet, sourceWith } from '../../page/ea_codegen/testing';
import { SYMBOLS } from '../../page/strategy/testing/symbols';
import { unitSize } from '../../page/strategy/units';
import { runLab } from './python';

/** Names that brokers have for what they offer. */
const NAMES: [digits: number, size: number, names: string][] = [
  [3, 0.01, '#USDJPY FX.AUDJPY FX_IDC:NZDJPY iCADJPY.pro SGDJPY-ECN HKDJPYmicro'],
  [5, 0.0001, '_EURUSD frxGBPUSD EURCHF+ USD/CHF TUSDUSD'],
  [3, 0.01, 'XAUJPY mXAUAUD XAGEUR_i'],
  [2, 1, 'BTCUSDJPY xETHEUR'],
  [1, 1, 'DJ30.cash #DJI30 DJIUSD GERMANY40 NAS100USD JP225_JPY GER40EUR UK100GBP NIKKEI225JPY'],
  [2, 0.01, 'USDX EURX JPN225JPY AUS200AUD HK50HKD BMW.DE USDBASKET'],
];
const NAMED = NAMES.flatMap(([digits, size, names]) => names.split(' ').map((symbol) => ({ symbol, digits, size })));

test('a distance is worth the same in the Expert Advisor, in the Lab and on the page', async () => {
  const symbols = [...SYMBOLS, ...NAMED];
  const probe = symbols.map(
    ({ symbol, digits }) => `TradeSymbol = "${symbol}"; Print("unit ", QV_UnitSize(${10 ** -digits}, ${digits}));`,
  );
  const source = sourceWith().replace('input string TradeSymbol', 'string TradeSymbol');
  const printed = await probed(source, probe.join('\n'), { bars: quiet(60, 100) });
  const inExpert = printed.filter((line) => line.startsWith('unit ')).map((line) => Number(line.slice(5)));
  for (const [index, { symbol, digits, size }] of symbols.entries()) {
    const inLab = await runLab<number>('unit_size', [symbol, 10 ** -digits, digits]);
    const found = [inExpert[index]!, inLab, unitSize(symbol, digits)].map((unit) => Number(unit.toFixed(5)));
    assert.deepEqual(found, [size, size, size], symbol);
  }
});
