import { byId, refill } from '../../base/dom';
import { wireDropZone } from '../../base/drop_zone';
import type { Feature } from '../../base/feature';
import { html } from '../../base/html';
import { publish } from '../../base/publish';
import { SA } from '../../report_analysis/state';
import { forgetKinds } from '../vocabulary/classify';
import { readTime } from '../vocabulary/parse_line';
import { logCards } from './cards';
import type { LineFilter } from './cards/lines';
import { type Listener, type Logs, newLogs, readFiles } from './loading';
import { countText } from './texts';

const FIRST_ROWS = 300;
const MORE_ROWS = 500;
const PASTED = 'pasted lines';

let logs = newLogs();
let filter: LineFilter = 'all';
let limit = FIRST_ROWS;

function tellStatus(text: string): void {
  const status = byId('ilg-empty')!;
  status.textContent = text;
  status.hidden = !text;
}

const entryTimes = (): number[] | undefined =>
  SA.trades.length ? SA.trades.map(({ entry_time }) => readTime(entry_time)).filter((t) => t !== undefined) : undefined;

function render(): void {
  const { tally } = logs;
  const isEmpty = !tally.total;
  tellStatus(isEmpty ? 'Nothing loaded yet.' : '');
  byId('ilg-clear')!.hidden = isEmpty;
  refill('ilg-results', isEmpty ? html`` : logCards(tally, { filter, limit, entries: entryTimes() }));
}

const tellLoaded = (name: string, recognised: number): void =>
  name === PASTED
    ? tell(
        recognised,
        `${countText(recognised)} lines recognised`,
        'no engine or tester lines recognised in the pasted text',
      )
    : tell(
        recognised,
        `${name}: ${countText(recognised)} lines recognised`,
        `${name}: no engine or tester lines recognised`,
      );

const tell = (recognised: number, good: string, bad: string): void =>
  recognised ? window.showToast(`✅ ${good}`, 'gr') : window.showToast(`⚠️ ${bad}`, 'rd');

/** After "Clear" there are other logs, and what still comes of these is for nobody. */
const listenFor = (mine: Logs): Listener => ({
  progress(name, share) {
    if (mine !== logs) return false;
    byId('ilg-clear')!.hidden = false;
    const percent = Math.floor(share * 100);
    tellStatus(
      share < 1 ? `Reading ${name} … ${percent}%  (${countText(mine.tally.total)} lines so far)` : 'Translating…',
    );
    return true;
  },
  loaded({ name, recognised }) {
    render();
    // The cards stand below the Live Monitor, which fills the window.
    if (!mine.waiting.length) byId('ilg-results')!.scrollIntoView();
    tellLoaded(name, recognised);
  },
  failed(name, error) {
    if (mine !== logs) return;
    render();
    if (error instanceof DOMException) return window.showToast(`⚠️ Could not read ${name}`, 'rd');
    console.error('[Intelligence Logs]', error);
    window.showToast(`⚠️ ${name}: ${(error as Error).message}`, 'rd');
  },
});

const take = (files: File[]): void => void readFiles(logs, files, listenFor(logs));

const clicks = {
  readPasted(): void {
    const box = byId<HTMLTextAreaElement>('ilg-paste')!;
    const text = box.value;
    if (!text.trim() || logs.isReading) return;
    box.value = '';
    take([new File([text], PASTED)]);
  },
  clear(): void {
    logs = newLogs();
    forgetKinds();
    render();
  },
  show(kind: LineFilter): void {
    filter = kind;
    limit = FIRST_ROWS;
    render();
  },
  showMore(): void {
    limit += MORE_ROWS;
    render();
  },
};

declare global {
  interface PageNames {
    /** The clicks of the log files' cards. */
    ILG: typeof clicks;
  }
}

export const logFiles: Feature = {
  tag: 'Intelligence Logs',
  load: () => publish({ ILG: clicks }),
  ready() {
    wireDropZone(byId('ilg-drop')!, take);
    // A report may have been loaded since, which explains the stretches without a trade.
    window.showPage.after('log files', (id) => {
      if (id === 'anl-page-ilogs' && !logs.isReading) render();
    });
  },
};
