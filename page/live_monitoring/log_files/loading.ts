/** Takes in log files, one after the other. */

import { copy } from './counts';
import { addLine, newTally, type Tally } from './day_logs/tally';
import { addRow } from './decision_logs/add_row';
import { isDecisionHeader } from './decision_logs/contract';
import { type Decisions, newDecisions } from './decision_logs/decisions';
import { letPageRun, readLines } from './read_lines';

/** Programs only add to their logs. One that is loaded again goes on after its last known line. */
interface KnownLog {
  lines: number;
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
  /** By what tells them apart from others. */
  known: Map<string, KnownLog>;
  /** Taken and not yet read. */
  waiting: File[];
  isReading: boolean;
}

export const newLogs = (): Logs => ({
  files: [],
  faults: [],
  tally: newTally(),
  decisions: newDecisions(),
  known: new Map(),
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

/** The name of lines that were copied out of the terminal. */
export const PASTED = 'pasted lines';

const DAY_LOG = /(\d{4})(\d\d)(\d\d)\.log$/i;

/** Read so far, of all files. */
export const countLines = ({ tally, decisions }: Logs): number => tally.total + decisions.rows + decisions.addons.rows;

const countRecognised = (logs: Logs): number => countLines(logs) - logs.tally.unknown;

interface Reader {
  read(line: string): void;
  log: KnownLog;
}

/** Hands on the lines that are new. */
function readOn(log: KnownLog, take: (line: string) => void): Reader {
  const known = { ...log };
  let at = 0;
  const read = (line: string): void => {
    at++;
    // The last one may have been read while it was being written.
    if (at < known.lines || (at === known.lines && line === known.last)) return;
    Object.assign(log, { lines: at, last: line });
    take(line);
  };
  return { read, log };
}

/** What takes the lines of a file, by its first line. */
function chooseReader({ files, known, tally, decisions }: Logs, name: string, lines: string[]): Reader {
  const isDecisions = isDecisionHeader(lines[0]!);
  if (isDecisions) lines.shift();
  // Decision logs may have been renamed. The lines of day logs carry no date, so those of two days can begin alike.
  const key = `${isDecisions ? '' : name}|${lines[0]}`;
  let log = known.get(key);
  if (!log) {
    log = { lines: 0, last: '', recognised: 0 };
    // Copied lines are chosen anew each time.
    if (name !== PASTED) known.set(copy(key), log);
    files.push(name);
    if (isDecisions) decisions.files.push(name);
  }
  const date = DAY_LOG.exec(name)?.slice(1).join('.');
  return readOn(log, (line) => (isDecisions ? addRow(decisions, line) : addLine(tally, line, date)));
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
  if (reader) reader.log.recognised += countRecognised(logs) - before;
  await letPageRun();
  await listener.loaded({ name, recognised: reader?.log.recognised ?? 0 });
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
