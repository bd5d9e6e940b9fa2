/** A price file read from the Data folder: packed files as bytes, text exports as text. */
export type PriceFile = { name: string; bytes: Uint8Array } | { name: string; text: string };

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
