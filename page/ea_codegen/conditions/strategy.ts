import type { Side } from '../mql';
import type { GenerationParameters } from '../parameters';

/** A list of condition rows as MQL5. */
export interface CompiledList {
  /** One boolean expression. */
  expression: string;
  /** One line for each row that compiled, such as "MACD Histogram > 0 on M5". */
  rows: string[];
}

/** All condition rows, compiled before anything is written. */
export interface CompiledStrategy {
  entry: Record<Side, CompiledList>;
  exit: Record<Side, CompiledList>;
}

export function compileStrategy(_form: GenerationParameters): CompiledStrategy {
  const always = { expression: 'true', rows: [] };
  const never = { expression: 'false', rows: [] };
  return { entry: { BUY: always, SELL: always }, exit: { BUY: never, SELL: never } };
}
