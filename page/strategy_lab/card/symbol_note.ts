/** A strategy tested on another symbol's prices: said before the run and beside its result. */
import { notice } from '../../base/components';
import { fill } from '../../base/dom';
import { html } from '../../base/html';
import { textOf } from '../../strategy/read_controls';
import { usesTickEngine } from '../price_data/file_names';
import { isSameSymbol, symbolIn } from '../price_data/symbols';
import { engineField, importsInputs } from './engine_choice';

/** `traded`: what Custom Build is set to. The ready engines are made for gold: their stops are distances in its price. */
export function symbolNotes(engine: string, traded?: string, priced = 'XAUUSD'): string[] {
  const [trader, symbol] = engine === 'custom' ? ['Custom Build', traded] : [`Engine ${engine}`, 'XAUUSD'];
  return !symbol || isSameSymbol(symbol, priced)
    ? []
    : [`${trader} trades ${symbol}, but these are prices of ${priced}: the results say nothing about ${symbol}.`];
}

/** Of the price file that the next run works on; nothing without one. */
let fileName = '';

/** Above the run bar. `name`: of a price file that runs will use from now on. */
export function showSymbolNote(name = fileName): void {
  fileName = name;
  const engine = engineField().value;
  const traded = importsInputs() ? textOf('symbol').trim() : undefined;
  const concerns = name && !usesTickEngine(engine);
  const notes = concerns ? symbolNotes(engine, traded, symbolIn(name)) : [];
  fill('pyeSymbolNote', html`${notes.map((note) => notice(note, 'red'))}`);
}
