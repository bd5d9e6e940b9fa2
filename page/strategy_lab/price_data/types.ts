/** What the page knows of a price file's bars. */
export interface Outline {
  /** When the first and the last bar open, in Unix seconds. */
  first: number;
  last: number;
  /** The commonest between bars, in seconds. Nothing for a single bar. */
  distance?: number;
  /** Of the opening prices. */
  cheapest: number;
  /** How many prices need no decimal, how many need one, and so on. */
  decimals: number[];
  spreadsInTens: boolean;
}

/** A price file as it was read: packed files as bytes, text exports as text. `outline` comes with the first look. */
export type PriceFile = { name: string; outline?: Outline } & ({ bytes: Uint8Array } | { text: string });

export interface Bar {
  /** When it opened, in Unix seconds. */
  time: number;
  /** Open, high, low, close. */
  prices: number[];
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
