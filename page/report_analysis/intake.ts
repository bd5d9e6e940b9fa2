import { byId } from '../base/dom';
import { wireDropZone } from '../base/drop_zone';
import { publish } from '../base/publish';
import { resets } from './finalise';
import { hideProgress, setProgress, showStatus } from './load_status';
import { type Progress, ReportError, readGrid } from './read';
import type { Grid } from './read/grid';
import { interpret } from './read/interpret';

export type Outcome = { ok: true } | { ok: false; error: string };

declare global {
  interface PageNames {
    /** Reads a report file and shows it. Files given in quick succession are read one after the other. */
    processFile: (file: File) => Promise<Outcome>;
    /** Shows what a report grid holds, under the name of its file. */
    processRows: (grid: Grid, name: string) => void;
  }
}

/** Long enough for the page to paint, also when its window is hidden. */
const painted = () => new Promise<void>((done) => setTimeout(done, 20));

const progress: Progress = (percent, label) => {
  setProgress(percent, label);
  return painted();
};

function processRows(grid: Grid, name: string): void {
  const { trades, summary, settings, warnings } = interpret(grid);
  Object.assign(window.SA, { trades, summary, settings, source: 'upload', _parseWarnings: warnings });
  window.anlFinalizeLoad(name);
}

async function load(file: File, since: number): Promise<Outcome> {
  const cancelled: Outcome = { ok: false, error: `❌ The Analyser was reset before ${file.name} had loaded.` };
  if (resets > since) return cancelled;
  showStatus('');
  try {
    await progress(5, `Reading ${file.name}...`);
    const grid = await readGrid(file, progress);
    await progress(60, 'Extracting trades...');
    if (resets > since) {
      hideProgress();
      return cancelled;
    }
    window.processRows(grid, file.name);
    return { ok: true };
  } catch (error) {
    console.error(`[report_analysis] ${file.name}`, error);
    const message = error instanceof Error ? error.message : String(error);
    const text = `❌ ${error instanceof ReportError ? '' : 'Parse error: '}${message}`;
    hideProgress();
    showStatus(text, 'rd');
    // The load before this one may just be opening its Overview.
    window.toast(text, 'rd');
    return { ok: false, error: text };
  }
}

let queue: Promise<unknown> = Promise.resolve();

function processFile(file: File): Promise<Outcome> {
  const since = resets;
  const outcome = queue.then(() => load(file, since));
  queue = outcome;
  return outcome;
}

export function startIntake(): void {
  publish({ processFile, processRows });
  const zone = byId('drop-zone');
  if (zone) wireDropZone(zone, ([file]) => void window.processFile(file!));
}
