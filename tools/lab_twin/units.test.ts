import assert from 'node:assert/strict';
import { test } from 'node:test';
import { probed, quiet, sourceWith } from '../../page/ea_codegen/testing';
import { SYMBOLS } from '../../page/strategy/testing/symbols';
import { unitSize } from '../../page/strategy/units';
import { runLab } from './python';

const PROBE = `double point = SymbolInfoDouble(TradeSymbol, SYMBOL_POINT);
int digits = (int)SymbolInfoInteger(TradeSymbol, SYMBOL_DIGITS);
Print("unit ", QV_UnitSize(point, digits));`;

test('a distance is worth the same in the Expert Advisor, in the Lab and on the page', async () => {
  for (const { symbol, digits, size } of SYMBOLS) {
    const printed = await probed(sourceWith(), PROBE, {
      bars: quiet(60, 100),
      inputs: { TradeSymbol: symbol },
      settings: { symbol, digits },
    });
    const units = printed.filter((line) => line.startsWith('unit ')).map((line) => Number(line.slice(5)));
    const inLab = await runLab<number>('unit_size', [symbol, 10 ** -digits, digits]);
    const onPage = unitSize(symbol, digits);
    assert.deepEqual([units[0], Number(inLab.toFixed(5)), Number(onPage.toFixed(5))], [size, size, size], symbol);
  }
});
