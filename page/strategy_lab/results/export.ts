import { timeText } from '../../base/format';
import { saveFile } from '../../base/save_file';
import type { LabRun } from '../run_types';
import { showStatus } from '../status';
import { csvReport } from './report';

/** The user's own time: "20250314_092653". */
function stamp(now = new Date()): string {
  const here = now.getTime() - now.getTimezoneOffset() * 60_000;
  return timeText(here).replace(/[.:]/g, '').replace(' ', '_');
}

const FORMATS: Record<string, { type: string; print: (run: LabRun) => string }> = {
  json: { type: 'application/json', print: (run) => JSON.stringify(run, null, 2) },
  csv: { type: 'text/csv', print: csvReport },
};

/** Saves the last run as "json" or "csv", and says whether the file is there. */
export async function exportRun(format: string): Promise<boolean> {
  const run = window.PYE_LAST;
  if (!run) {
    showStatus('Nothing to export yet - run a backtest, optimisation or snapshot first.', true);
    return false;
  }
  const { type, print } = FORMATS[format]!;
  const name = `QV_ZoRidoro_${run.engine}_${run.mode}_${stamp()}.${format}`;
  const saved = await saveFile(name, new Blob([print(run)], { type }));
  if (saved) showStatus(`Report exported: ${name}`);
  return saved;
}
