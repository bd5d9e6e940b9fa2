import { dayAt } from '../../../app/qv_watch/day_files';
import { cleanMessage, type DayLine, ENGINE_SESSION, isEngineStart, isTerminalStart } from '../../../bridge/log_lines';
import type { LogKind, Terminal } from '../../../bridge/records';
import type { LogMark, Pending } from '../records';
import { followDayLogs, momentOf } from './day_logs';

export interface Start {
  /** Of the engine; of the terminal itself "terminal", and "login" when it has reached its account. */
  name: string;
  /** By the computer's clock. */
  at: number;
  /** An engine may say in two lines that it has started, and in each of them once. */
  line?: 'session' | 'banner';
}

/** What a line that counts as a start must hold, and what has started. */
const KINDS: Record<LogKind, { sign: RegExp; starter(line: DayLine): Omit<Start, 'at'> | undefined }> = {
  journal: {
    sign: /started for|synchronized with/,
    starter: (line) =>
      isTerminalStart(line)
        ? { name: 'terminal' }
        : /: terminal synchronized with /.test(line.message)
          ? { name: 'login' }
          : undefined,
  },
  experts: {
    sign: /ENGINE|Engine|Portfolio/,
    // "Trend(1) (US30.cash,M5)" is the engine "Trend(1)".
    starter: ({ source, message }) =>
      isEngineStart(message)
        ? {
            name: source.slice(0, Math.max(0, source.lastIndexOf(' ('))),
            line: ENGINE_SESSION.test(cleanMessage(message)) ? 'session' : 'banner',
          }
        : undefined,
  },
};

/** A switch can take place at midnight, and its two sides are logged by two programs. */
const AROUND = 5 * 60_000;

export interface Starts {
  /** In the order of the logs, whatever the clock says. */
  all: Start[];
  /** Whether the logs were read to their ends. */
  whole: boolean;
}

function createReader(terminal: Terminal, kind: LogKind, since: LogMark | number) {
  const { sign, starter } = KINDS[kind];
  const [places, earliest] = typeof since === 'number' ? [{ [dayAt(since - AROUND)]: 0 }, since] : [since, 0];
  const read = followDayLogs(terminal, kind, places, sign);
  const all: Start[] = [];
  return async (): Promise<Starts> => {
    const whole = await read((line, day) => {
      const start = starter(line);
      const at = momentOf(day, line.time);
      if (start?.name && at >= earliest) all.push({ ...start, at });
    });
    return { all, whole };
  };
}

/** The starts that terminals and engines have logged since a place in the logs, or since a moment. */
export function createStartLog() {
  const readers = new Map<string, ReturnType<typeof createReader>>();
  return (terminal: Terminal, kind: LogKind, since: LogMark | number): Promise<Starts> => {
    const key = [kind, terminal.dir, JSON.stringify(since)].join('|');
    let read = readers.get(key);
    if (!read) readers.set(key, (read = createReader(terminal, kind, since)));
    return read();
  };
}

export type StartLog = ReturnType<typeof createStartLog>;

/** The last start of the terminal since a moment, at which its Journal was so long. */
export async function terminalStart(
  starts: StartLog,
  terminal: Terminal,
  { at, journal = at }: { at: number; journal?: LogMark | number },
): Promise<Start | undefined> {
  const { all } = await starts(terminal, 'journal', journal);
  const last = all.findLast(({ name }) => name === 'terminal');
  // Both, since the terminal writes its lines late, and clocks are set.
  return last && last.at > at ? last : undefined;
}

/** The terminal's last start since the newer copy is there. */
export const loadingStart = (starts: StartLog, terminal: Terminal, { preparedAt, journal }: Pending) =>
  terminalStart(starts, terminal, { at: preparedAt, journal });

/** Which copy has started last, and so is on the chart: the newer one, or since a moment the older one again. */
export function lastStarted({ all }: Starts, { to, from }: Pending, since: number): 'newer' | 'older' | undefined {
  const last = all.findLast(({ name, at }) => name === to || (name === from && at > since));
  return last && (last.name === to ? 'newer' : 'older');
}

/** Around a login the terminal starts its engines once more. */
const LOGIN = 10_000;

/**
 * When the engine of a chart was started last other than by its terminal. Whoever did that may have changed its inputs,
 * and no file tells.
 */
export function startedByHand(engine: Start[], terminal: Start | undefined, journal: Start[]): number | undefined {
  // From there on by the order of lines: a clock that was set back would hide them.
  const first = terminal ? engine.findIndex(({ at }) => at >= terminal.at) : 0;
  const since = first < 0 ? [] : engine.slice(first);
  const firstLines = terminal
    ? ['session', 'banner'].flatMap((line) => since.find((start) => start.line === line) ?? [])
    : [];
  const reasons = [...firstLines, ...journal.filter(({ name }) => name === 'login')];
  return since.findLast(({ at }) => !reasons.some((reason) => Math.abs(at - reason.at) <= LOGIN))?.at;
}
