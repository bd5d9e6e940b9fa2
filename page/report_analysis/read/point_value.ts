import type { Deal } from './deals';

/** Where a figure lies that is only known from rounded amounts. */
interface Range {
  low: number;
  high: number;
}

/** How far the price went in the favour of a position. */
export const moveOf = (entry: Deal, exit: Deal): number =>
  entry.type === 'buy' ? exit.price - entry.price : entry.price - exit.price;

/** By which share of itself a move misses a range. */
export function misfit(move: number, { low, high }: Range): number {
  const gap = Math.max(low - move, move - high);
  return gap > 0 ? gap / Math.abs(move) : 0;
}

/**
 * Profits arise in the currency that prices are quoted in. An account in the other currency of the pair, such as USD for
 * USDJPY, exchanges them at the price of the exit; any other account at a rate that goes its own way.
 */
const EXCHANGES = [() => 1, ({ price }: Deal) => 1 / price];

/** Where the rate goes its own way, a smaller difference does not tell two positions apart. */
const NOISE = 0.001;

interface Guess {
  exchange: (exit: Deal) => number;
  /** What one lot earns while the price moves by 1, before the exchange. */
  value: Range;
  /** How many exits it did not explain. */
  missed: number;
}

function impliedBy(entry: Deal, exit: Deal, profit: Range, exchange: Guess['exchange']): Range {
  const way = moveOf(entry, exit) * exit.vol * exchange(exit);
  const [a, b] = [profit.low / way, profit.high / way];
  return { low: Math.min(a, b), high: Math.max(a, b) };
}

/** What a price move is worth in account money. With it, a profit tells the move and so the entry. */
export class PointValue {
  private readonly guesses: Guess[];

  /** `unit` is the smallest amount of the account's money. */
  constructor(
    exits: readonly ClosedEntries[],
    private readonly unit: number,
  ) {
    this.guesses = EXCHANGES.map((exchange) => this.firstGuess(exits, exchange));
  }

  /** The value that explains most exits, whichever of the entries they closed. */
  private firstGuess(exits: readonly ClosedEntries[], exchange: Guess['exchange']): Guess {
    let best: Guess = { exchange, value: { low: 0, high: 0 }, missed: exits.length };
    for (const { exit, entries } of exits)
      for (const entry of entries) {
        if (moveOf(entry, exit) * exit.profit <= 0) continue;
        const guess = { exchange, value: impliedBy(entry, exit, this.earned(exit), exchange), missed: 0 };
        for (const other of exits) {
          const moves = this.moves(other.exit, guess);
          if (!other.entries.some((entry) => misfit(moveOf(entry, other.exit), moves) < 0.01)) guess.missed++;
        }
        if (guess.missed < best.missed) best = guess;
      }
    return best;
  }

  /** A profit before it was rounded. */
  private earned({ profit }: Deal): Range {
    const half = this.unit * 0.501;
    return { low: profit - half, high: profit + half };
  }

  private get guess(): Guess {
    return this.guesses.reduce((best, guess) => (guess.missed < best.missed ? guess : best));
  }

  get noise(): number {
    return this.guess.missed ? NOISE : 0;
  }

  /** The moves that explain the profit of `exit`. */
  moves(exit: Deal, { exchange, value } = this.guess): Range {
    const { low, high } = this.earned(exit);
    const lots = exit.vol * exchange(exit);
    return {
      low: low / lots / (low > 0 ? value.high : value.low),
      high: high / lots / (high > 0 ? value.low : value.high),
    };
  }

  /** An exit whose entry is known narrows the value down, or shows that the exchange rate has moved. */
  learn(entry: Deal, exit: Deal): void {
    for (const guess of this.guesses) {
      const implied = impliedBy(entry, exit, this.earned(exit), guess.exchange);
      const low = Math.max(guess.value.low, implied.low);
      const high = Math.min(guess.value.high, implied.high);
      if (low > high) guess.missed++;
      guess.value = low > high ? implied : { low, high };
    }
  }
}

/** An exit with the entries that it may have closed. */
interface ClosedEntries {
  exit: Deal;
  entries: Deal[];
}

const FIRST_EXITS = 10;
const MOST_ENTRIES = 50;

/** Learnt from the first exits of a symbol, those with the largest profits first: rounding matters least there. */
export function findPointValue(deals: readonly Deal[], symbol: string): PointValue {
  // Yen have no cents.
  const unit = deals.every(({ profit }) => Number.isInteger(profit)) ? 1 : 0.01;
  const opened: Deal[] = [];
  const exits: ClosedEntries[] = [];
  for (const deal of deals) {
    if (deal.sym !== symbol) continue;
    if (deal.dir === 'in') opened.push(deal);
    if (deal.dir !== 'out' || !deal.profit) continue;
    const entries = opened.filter(({ type, vol }) => type !== deal.type && vol > deal.vol * 0.999);
    if (exits.push({ exit: deal, entries: entries.slice(-MOST_ENTRIES) }) === FIRST_EXITS) break;
  }
  exits.sort((a, b) => Math.abs(b.exit.profit) - Math.abs(a.exit.profit));
  return new PointValue(exits, unit);
}
