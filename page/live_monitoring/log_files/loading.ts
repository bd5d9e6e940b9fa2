/** Takes in log files, one after the other. */
import { addLine, newTally, type Tally } from './day_logs/tally';
import { addRow } from './decision_logs/add_row';
import { isDecisionHeader } from './decision_logs/contract';
import { type Decisions, newDecisions } from './decision_logs/decisions';
import { letPageRun, readLines } from './read_lines';

export interface Logs {
  /** Names of all files. */
  files: string[];
  /** What was wrong with some of them. */
  faults: string[];
  tally: Tally;
  decisions: Decisions;
  /** Taken and not yet read. */
  waiting: File[];
  isReading: boolean;
}

export const newLogs = (): Logs => ({
  files: [],
  faults: [],
  tally: newTally(),
  decisions: newDecisions(),
  waiting: [],
  isReading: false,
});

interface LoadedFile {
  name: string;
  /** Lines that were understood. */
  recognised: number;
  isDecisionLog: boolean;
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

/** What takes the lines of a file, by its first line. */
function chooseReader({ files, tally, decisions }: Logs, name: string, lines: string[]): (line: string) => void {
  files.push(name);
  if (isDecisionHeader(lines[0]!)) {
    decisions.files.push(name);
    lines.shift();
    return (line) => addRow(decisions, line);
  }
  const date = DAY_LOG.exec(name)?.slice(1).join('.');
  return (line) => addLine(tally, line, date);
}

async function readLog(logs: Logs, file: File, listener: Listener): Promise<void> {
  const { name } = file;
  const before = countRecognised(logs);
  const decisionLogs = logs.decisions.files.length;
  let read: ((line: string) => void) | undefined;
  listener.progress(name, 0);
  await readLines(file, (lines, share) => {
    if (lines.length) read ??= chooseReader(logs, name, lines);
    for (const line of lines) read!(line);
    return listener.progress(name, share);
  });
  const recognised = countRecognised(logs) - before;
  await letPageRun();
  await listener.loaded({ name, recognised, isDecisionLog: logs.decisions.files.length > decisionLogs });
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
