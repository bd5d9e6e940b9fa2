/** A strategy tested on another symbol's prices: said before the run and beside its result. */
import { notice } from '../../base/components';
import { fill } from '../../base/dom';
import { html } from '../../base/html';
import { textOf } from '../../strategy/read_controls';
import { isSameSymbol, symbolIn } from '../price_data/market';
import { engineField, importsInputs } from './engine_choice';

export const symbolNotes = (traded = '', priced = 'XAUUSD'): string[] =>
  !traded || isSameSymbol(traded, priced)
    ? []
    : [`Custom Build trades ${traded}, but these are prices of ${priced}: the results say nothing about ${traded}.`];

/** Of the price file that the next run works on; nothing without one. */
let fileName = '';

/** Above the run bar. `name`: of a price file that runs will use from now on. */
export function showSymbolNote(name = fileName): void {
  fileName = name;
  const concerns = name && engineField().value === 'custom' && importsInputs();
  const notes = concerns ? symbolNotes(textOf('symbol').trim(), symbolIn(name)) : [];
  fill('pyeSymbolNote', html`${notes.map((note) => notice(note, 'red'))}`);
}
