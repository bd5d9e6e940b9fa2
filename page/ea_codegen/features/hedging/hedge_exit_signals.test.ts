import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Bar } from '../../../../tools/mql5_check';
import type { Side } from '../../mql';
import { probed, sourceWith } from '../../testing';
import { SIGNALS, writeHedgeExitSignal } from './hedge_exit_signals';

const kinds = Object.keys(SIGNALS);
const noRows = { expression: 'false', rows: [], parts: [] };
const written = (side: Side) =>
  kinds.map((simpleIndicator) =>
    writeHedgeExitSignal(side, { strategyType: 'simple', simpleIndicator }, noRows).replace(
      /HedgeExit(?=Signal|Handle)/g,
      `_${simpleIndicator}`,
    ),
  );

/** Sideways for 70 bars, then 40 steps against the trade that the hedge protects, then 40 back. */
function path(way: number): Bar[] {
  let close = 2000;
  return Array.from({ length: 150 }, (_, index) => {
    const open = close;
    close += way * (index >= 110 || (index < 70 && index % 2) ? 1 : -1);
    return [open, Math.max(open, close), Math.min(open, close), close];
  });
}

test('each indicator lets a hedge go on the bars that it describes', async () => {
  const source = [sourceWith(), ...written('BUY'), ...written('SELL')].join('\n');
  for (const [side, way] of [['Buy', 1] as const, ['Sell', -1] as const]) {
    const asked = kinds.map(
      (kind) => `if(Is${side}_${kind}Signal()) Print("${kind} ", Bars(TradeSymbol, PERIOD_M5) - 111);`,
    );
    const lines = await probed(source, asked.join('\n'), { bars: path(way), settings: { spread: 1 } });
    /** Closed bars since the turn; below 0 before it. */
    const bars = (kind: string) =>
      lines.filter((line) => line.startsWith(`${kind} `)).map((line) => Number(line.slice(kind.length)));
    const isFrom = (kind: string, first: number) =>
      assert.deepEqual(
        bars(kind).filter((bar) => bar > -20),
        Array.from({ length: 41 - first }, (_, index) => first + index),
        `${side} ${kind}`,
      );
    // After n bars the RSI is a little above 100 - 100 * (13/14)^n; the middle band lies 5 to 6 steps from the turn
    isFrom('rsi_level', 5);
    isFrom('bb_middle', 6);
    isFrom('stoch_normal', 2);
    const turns = Object.fromEntries(
      ['rsi_cross', 'stoch_cross', 'macd_cross', 'macd_zero'].map((kind) => [
        kind,
        bars(kind).filter((bar) => bar > -20),
      ]),
    );
    assert.deepEqual(turns, { rsi_cross: [9], stoch_cross: [1], macd_cross: [2], macd_zero: [2] }, side);
    assert.ok(bars('adx_weak').every((bar) => bar < -30) && bars('adx_weak').length > 10, 'weak only while sideways');
  }
});
