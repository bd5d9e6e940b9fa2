/** What the page knows of a price file's bars. */
export interface Outline {
  /** When the first and the last bar open, in Unix seconds. */
  first: number;
  last: number;
  /** The commonest between bars, in seconds. Nothing for a single bar. */
  distance?: number;
  /** Of the opening prices. */
  cheapest: number;
  dearest: number;
  /** Of a text export alone: packed files leave no question. */
  writing?: Writing;
  /** What the trader says that a spread of 1 is, as a price distance. */
  spreadUnit?: number;
}

/** How a text export writes its numbers: they tell in which points its broker counts. */
export interface Writing {
  /** How many were looked at. */
  prices: number;
  /** Decimals of its prices: the fewest, the most, and how many the prices need. */
  fewest: number;
  most: number;
  needed: number;
  /** Those above 0. Nothing where there are none. */
  spreads?: {
    /** Half of them are smaller. */
    usual: number;
    /** Averages, and spreads in price, have fractions. */
    areWhole: boolean;
    /** They change, and not by tens alone: no zero was added to them. */
    areInOnes: boolean;
  };
}

/** A price file as it was read: packed files as bytes, text exports as text. `outline` comes with the first look. */
export type PriceFile = { name: string; outline?: Outline } & ({ bytes: Uint8Array } | { text: string });

export interface Bar {
  /** When it opened, in Unix seconds. */
  time: number;
  /** Open, high, low, close. */
  prices: number[];
  /** The same as they stand in a text. */
  written?: readonly string[];
  /** As the file has it; a packed file's is left to the engine. */
  spread?: number;
}

/** How many of a packed file's bars carry ticks. */
export interface Coverage {
  enriched: number;
  n: number;
  pct: number;
  /** Of the file's format. */
  version: number;
}
