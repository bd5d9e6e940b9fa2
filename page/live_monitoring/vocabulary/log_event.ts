import type { Category, Meaning } from './meanings';

/** What one line of a log says. `parseLine` reads the first four fields, `classify` adds the others. */
export interface LogEvent {
  /** The clock as written, as if it were UTC, in milliseconds. Many lines carry no date. */
  t?: number;
  /** "HH:MM" as written, or nothing. */
  tod: string;
  /** "Terminal", "Experts", "Core 1" …, or an engine and its chart: "Trend (EURUSD,M5)". */
  src: string;
  msg: string;

  meaning?: Meaning;
  cat?: Category;
  label?: string;
  detail?: string;
  /** What the engine counted, by the counters' names; only for the lines of `meaning.nums`. */
  nums?: [counter: string, count: number][];
  /** The message without work tags, with single blanks. */
  clean?: string;
}
