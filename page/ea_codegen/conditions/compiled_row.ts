import type { SeriesRead } from './series';

/** A condition as MQL5, with what the rest of the source must hold for it. */
export interface CompiledRow {
  code: string;
  /** What it says, for the comment above the signal. */
  words: string;
  reads?: SeriesRead[];
  /** It calls the candle functions, or reads the engine's market view. */
  candles?: boolean;
  compartments?: boolean;
  globals?: string;
  functions?: string;
  /** Runs after the indicators were read. */
  refresh?: string;
  /** Runs when another symbol was chosen. */
  forget?: string;
}

const OPERATORS = ['>', '<', '>=', '<=', '==', '!='];

/** Only known comparisons reach the source. */
export function comparison(operator: string | undefined): string {
  const text = operator || '>';
  if (!OPERATORS.includes(text)) throw new Error(`the operator "${text}" is unknown`);
  return text;
}

/** Parameters of advanced rows that are no number count as their default. */
export const whole = (text: string | undefined, fallback: number, least: number): number =>
  Math.max(Number.parseInt(text ?? '', 10) || fallback, least);
export const decimal = (text: string | undefined): number => {
  const value = Number.parseFloat(text ?? '');
  return Number.isFinite(value) ? value : 0;
};
