/** What the decision logs hold, for the features that propose better settings. They read it by the names used here. */
import type { Book, Decisions, Gate } from './decisions';
import type { JoinedTrade } from './join';
import type { Outcome, Signal } from './signal';

type GateFigures = Omit<Gate, 'byBook'> & { byBook: Record<string, number> };

export interface SignalLogs {
  ready: boolean;
  source: 'decision-log';
  schema?: { hasBlockedBy: true };
  /** The loaded trades whose outcomes `data` has. */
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

/** Copies the figures, since the next log that is loaded changes them. */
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
