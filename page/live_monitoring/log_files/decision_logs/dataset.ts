/** What the decision logs hold, for whoever proposes better settings. The names are the columns of the engines' files. */
import type { Book, Decisions, Gate } from './decisions';
import type { JoinedTrade } from './join';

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

type GateFigures = Omit<Gate, 'byBook'> & { byBook: Record<string, number> };

export interface SignalLogs {
  ready: boolean;
  source: 'decision-log';
  schema?: { hasBlockedBy: true };
  /** The loaded trades that the outcomes are of. */
  trades?: readonly JoinedTrade[];
  data?: {
    signalLog: readonly Signal[];
    signalOutcomes: readonly Outcome[];
    decisions: {
      rows: number;
      cycles: number;
      byBook: Record<string, Book>;
      byGate: Record<string, GateFigures>;
      byDecision: Decisions['byDecision'];
    };
  };
}

export const NO_SIGNALS: SignalLogs = { ready: false, source: 'decision-log' };

export const countCycles = ({ rows, firstCycle, lastCycle }: Decisions): number =>
  rows ? lastCycle - firstCycle + 1 : 0;

/** A copy of what may change with the next log. */
export function buildDataset(log: Decisions, outcomes: readonly Outcome[]): SignalLogs {
  const gates = [...log.gates].map(([name, gate]) => [name, { ...gate, byBook: Object.fromEntries(gate.byBook) }]);
  return {
    ready: log.candidates.length > 0,
    source: 'decision-log',
    schema: { hasBlockedBy: true },
    data: {
      signalLog: log.candidates.slice(),
      signalOutcomes: outcomes,
      decisions: {
        rows: log.rows,
        cycles: countCycles(log),
        byBook: Object.fromEntries([...log.books].map(([name, book]) => [name, { ...book }])),
        byGate: Object.fromEntries(gates),
        byDecision: { ...log.byDecision },
      },
    },
  };
}
