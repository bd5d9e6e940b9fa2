import type { Progress } from './messages';

/** The number of those that a Python has while it reads the prices: after all others. */
const NONE = Number.POSITIVE_INFINITY;

/** What one Python works on. */
export interface Piece {
  /** Of its combination. */
  number: number;
  /** Bars of it. */
  done: number;
}

/** The combinations of one optimisation, by their numbers from 0: which is next, who has which, what was found. */
export class Combinations {
  /** How large the work is, as the engine tells it. */
  size: string | undefined;
  /** What each has led to. */
  readonly found = new Map<number, string>();
  private readonly pieces = new Set<Piece>();
  private count = NONE;
  /** Of each, in bars. */
  private length = 0;
  private first = 0;
  private again: number[] = [];
  private end = NONE;

  /** How many nobody has begun. */
  get left(): number {
    return this.again.length + Math.max(0, Math.min(this.count, this.end) - this.first);
  }

  /** Of all of them. */
  get bars(): number {
    return this.size ? this.length * this.count : 0;
  }

  enter(): Piece {
    const piece = { number: NONE, done: 0 };
    this.pieces.add(piece);
    return piece;
  }

  /** Takes in what the piece has led to, and makes it the next one. */
  next(piece: Piece, size: string, result?: string): number | undefined {
    if (result) this.found.set(piece.number, result);
    this.size = size;
    ({ total_combos: this.count, bars: this.length } = JSON.parse(size));
    const next = this.left ? (this.again.shift() ?? this.first++) : undefined;
    Object.assign(piece, { number: next ?? NONE, done: 0 });
    return next;
  }

  leave(piece: Piece): void {
    this.pieces.delete(piece);
  }

  tryAgain(number: number): void {
    this.again.push(number);
  }

  /** From this one on none counts any more. */
  endAt(number: number): void {
    this.end = Math.min(this.end, number);
    this.again = this.again.filter((one) => one < this.end);
  }

  counts({ number }: Piece): boolean {
    return number < this.end || this.end === NONE;
  }

  /** What one Python would tell, which is always at the first combination that has not finished. */
  told(piece: Piece, [done, total, label]: Progress): Progress | undefined {
    if (piece.number < this.count) piece.done = Math.min(Math.max(0, done - piece.number * this.length), this.length);
    const all = [...this.pieces];
    if (all.some(({ number }) => number < piece.number)) return undefined;
    const bars = all.reduce((sum, one) => sum + one.done, this.found.size * this.length);
    return this.size ? [bars, this.bars, label] : [done, total, label];
  }
}
