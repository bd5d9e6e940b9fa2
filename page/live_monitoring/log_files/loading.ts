/** Takes in log files, one after the other. */

import { readLines } from './read_lines';
import { addLine, type LoadedFile, newTally, type Tally } from './tally';

export interface Logs {
  tally: Tally;
  /** Taken and not yet read. */
  waiting: File[];
  isReading: boolean;
}

export const newLogs = (): Logs => ({ tally: newTally(), waiting: [], isReading: false });

/** What a load tells while it goes on. */
export interface Listener {
  /** Whether to go on: what was read may have been thrown away meanwhile. */
  progress(name: string, share: number): boolean;
  loaded(file: LoadedFile): void;
  failed(name: string, error: unknown): void;
}

const DAY_LOG = /(\d{4})(\d\d)(\d\d)\.log$/i;

async function readLog({ tally }: Logs, file: File, listener: Listener): Promise<void> {
  const { name } = file;
  const date = DAY_LOG.exec(name)?.slice(1).join('.');
  const loaded: LoadedFile = { name, recognised: 0 };
  const before = tally.total - tally.unknown;
  let goesOn = listener.progress(name, 0);
  await readLines(file, (lines, share) => {
    if (!tally.files.includes(loaded)) tally.files.push(loaded);
    for (const line of lines) addLine(tally, line, date);
    loaded.recognised = tally.total - tally.unknown - before;
    goesOn = listener.progress(name, share);
    return goesOn;
  });
  if (goesOn) listener.loaded(loaded);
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
