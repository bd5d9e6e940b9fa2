/** One entry that an engine wanted. */
export interface Signal {
  cycle_id: number;
  signal_id: number;
  /** Empty when it was opened. */
  blocked_by: string;
  decision: string;
  /** On the broker server's clock, as written: "YYYY.MM.DD HH:MM:SS". */
  timestamp: string;
  /** The same in milliseconds, as if it were UTC. */
  time: number;
  utc_hour: number;
  /** "BUY" or "SELL" */
  direction_attempted: string;
  ai_confidence?: number;
  ti_regime_name: string;
  book: string;
  tf: string;
  ticket: string;
  engine: string;
}

/** What an opened signal's trade brought. */
export interface Outcome {
  cycle_id: number;
  signal_id: number;
  pnl: number;
  joined: 'ticket' | 'proxy';
}
