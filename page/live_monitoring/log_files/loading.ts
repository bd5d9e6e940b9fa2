/** Takes in log files, one after the other. */

import { copy } from './counts';
import { addLine, newTally, type Tally } from './day_logs/tally';
import { addRow } from './decision_logs/add_row';
import { isDecisionHeader } from './decision_logs/contract';
import { type Decisions, newDecisions } from './decision_logs/decisions';
import { letPageRun, readLines } from './read_lines';

/** Engines only add to their decision logs. One that is loaded again goes on after its last known row. */
interface DecisionLog {
  rows: number;
  last: string;
  recognised: number;
}

export interface Logs {
  /** Names of all files. */
  files: string[];
  /** What was wrong with some of them. */
  faults: string[];
  tally: Tally;
  decisions: Decisions;
  /** By their first rows: they may have been renamed, and two terminals have logs of one name. */
  decisionLogs: Map<string, DecisionLog>;
  /** Taken and not yet read. */
  waiting: File[];
  isReading: boolean;
}

export const newLogs = (): Logs => ({
  files: [],
  faults: [],
  tally: newTally(),
  decisions: newDecisions(),
  decisionLogs: new Map(),
  waiting: [],
  isReading: false,
});

interface LoadedFile {
  name: string;
  /** Lines that were understood. */
  recognised: number;
}

/** What a load tells while it goes on. */
export interface Listener {
  /** Whether to go on: what was read may have been thrown away meanwhile. */
  progress(name: string, share: number): boolean;
  loaded(file: LoadedFile): Promise<void>;
  failed(name: string, error: unknown): void;
}

const DAY_LOG = /(\d{4})(\d\d)(\d\d)\.log$/i;

/** Read so far, of all files. */
export const countLines = ({ tally, decisions }: Logs): number => tally.total + decisions.rows + decisions.addons.rows;

const countRecognised = (logs: Logs): number => countLines(logs) - logs.tally.unknown;

interface Reader {
  read(line: string): void;
  decisionLog?: DecisionLog;
}

function readDecisions({ files, decisions, decisionLogs }: Logs, name: string, firstRow = ''): Reader {
  let log = decisionLogs.get(firstRow);
  if (!log) {
    log = { rows: 0, last: '', recognised: 0 };
    decisionLogs.set(copy(firstRow), log);
    files.push(name);
    decisions.files.push(name);
  }
  const known = { ...log };
  let row = 0;
  const read = (line: string): void => {
    row++;
    // The last one may have been read while it was being written.
    if (row < known.rows || (row === known.rows && line === known.last)) return;
    Object.assign(log, { rows: row, last: line });
    addRow(decisions, line);
  };
  return { read, decisionLog: log };
}

/** What takes the lines of a file, by its first line. */
function chooseReader(logs: Logs, name: string, lines: string[]): Reader {
  if (isDecisionHeader(lines[0]!)) {
    lines.shift();
    return readDecisions(logs, name, lines[0]);
  }
  logs.files.push(name);
  const date = DAY_LOG.exec(name)?.slice(1).join('.');
  return { read: (line) => addLine(logs.tally, line, date) };
}

async function readLog(logs: Logs, file: File, listener: Listener): Promise<void> {
  const { name } = file;
  const before = countRecognised(logs);
  let reader: Reader | undefined;
  listener.progress(name, 0);
  await readLines(file, (lines, share) => {
    if (lines.length) reader ??= chooseReader(logs, name, lines);
    for (const line of lines) reader!.read(line);
    return listener.progress(name, share);
  });
  let recognised = countRecognised(logs) - before;
  if (reader?.decisionLog) recognised = reader.decisionLog.recognised += recognised;
  await letPageRun();
  await listener.loaded({ name, recognised });
}

export async function readFiles(logs: Logs, files: readonly File[], listener: Listener): Promise<void> {
  logs.waiting.push(...files);
  if (logs.isReading) return;
  logs.isReading = true;
  for (let file = logs.waiting.shift(); file; file = logs.waiting.shift()) {
    try {
      await readLog(logs, file, listener);
    } catch (error) {
      listener.failed(file.name, error);
    }
  }
  logs.isReading = false;
}
