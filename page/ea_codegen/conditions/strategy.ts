import type { Side } from '../mql';
import type { GenerationParameters } from '../parameters';
import { type CompiledList, compileList } from './compile_list';
import type { CompiledRow } from './compiled_row';
import type { SeriesRead } from './series';

/** All condition rows, compiled before anything is written. */
export interface CompiledStrategy {
  entry: Record<Side, CompiledList>;
  exit: Record<Side, CompiledList>;
  /** Closes a hedge of that side. */
  hedgeExit: Record<Side, CompiledList>;
  /** Every row that compiled, in the order of the lists. */
  parts: CompiledRow[];
  reads: SeriesRead[];
  readsCandles: boolean;
  readsCompartments: boolean;
}

export function compileStrategy(form: GenerationParameters): CompiledStrategy {
  const { buyHedgeExit, sellHedgeExit } = form.positionManagement;
  const entry = {
    BUY: compileList(form.buyEntryConditions, { title: 'BUY Entry Conditions', key: 'be', isEntry: true }),
    SELL: compileList(form.sellEntryConditions, { title: 'SELL Entry Conditions', key: 'se', isEntry: true }),
  };
  const exit = {
    BUY: compileList(form.buyExitConditions, { title: 'BUY Exit Conditions', key: 'bx', isEntry: false }),
    SELL: compileList(form.sellExitConditions, { title: 'SELL Exit Conditions', key: 'sx', isEntry: false }),
  };
  const hedgeExit = {
    BUY: compileList(buyHedgeExit.advancedConditions, {
      title: 'BUY Hedge Exit Conditions',
      key: 'bhx',
      isEntry: false,
    }),
    SELL: compileList(sellHedgeExit.advancedConditions, {
      title: 'SELL Hedge Exit Conditions',
      key: 'shx',
      isEntry: false,
    }),
  };
  const parts = [entry, exit, hedgeExit].flatMap(({ BUY, SELL }) => [...BUY.parts, ...SELL.parts]);
  return {
    entry,
    exit,
    hedgeExit,
    parts,
    reads: parts.flatMap(({ reads = [] }) => reads),
    readsCandles: parts.some(({ candles }) => candles),
    readsCompartments: parts.some(({ compartments }) => compartments),
  };
}
