import { leaveFor } from '../../app_shell/drawer';
import { byId } from '../../base/dom';
import { takeDrops } from '../../base/drop_zone';
import type { Feature } from '../../base/feature';
import { publish } from '../../base/publish';
import { takeQuestions } from '../../live_monitoring/screen/ask';
import { askAttDrop, askAtts, askAttView, followCorrections } from './attachments';
import { askMeLogs } from './logs';
import { tellLongPastes } from './long_paste';
import { askMeClose, askMeOpen, isInUse, showsForm } from './overlay';
import { askMeSend, askMeSupport, askMeWritten } from './questions';
import { attachScreenshot, isPicture } from './screenshot/read';
import { ASK } from './state';

const clicks = {
  askMeGo: leaveFor,
  askMeOpen,
  askMeClose,
  askMeSend,
  askMeWritten,
  askMeSupport,
  askMeLogs,
  askAttView,
  askAttDrop,
};
type Clicks = typeof clicks;

declare global {
  interface PageNames extends Clicks {
    /** Shows what `ASK.shot` and `ASK.logs` hold. */
    askAtts: () => void;
  }
}

function followKeys(): void {
  byId('akQ')!.addEventListener('keydown', (event) => {
    if (event.key !== 'Enter' || !(event.ctrlKey || event.metaKey)) return;
    event.preventDefault();
    void askMeSend();
  });
}

/** Lets screenshots be chosen, pasted or dropped. */
function takeScreenshots(): void {
  const chooser = byId<HTMLInputElement>('akFile')!;
  byId('akShotBtn')!.addEventListener('click', () => chooser.click());
  chooser.addEventListener('change', () => {
    const picture = chooser.files?.[0];
    // So that the same file can be chosen again.
    chooser.value = '';
    void attachScreenshot(picture);
  });
  document.addEventListener('paste', (event) => {
    const picture = isInUse() && [...(event.clipboardData?.files ?? [])].find(isPicture);
    if (!picture) return;
    event.preventDefault();
    void attachScreenshot(picture);
  });
  const take = ([file]: File[]) => {
    if (showsForm()) void attachScreenshot(file);
  };
  takeDrops(byId('askme')!, take, byId('akForm')!);
}

/** Attaches a line of the Live Monitor, for the trader to add a question. */
function askAboutLine(line: string): void {
  ASK.logs = { label: 'a line from Intelligence Logs', text: line.slice(0, 4000), open: true };
  askAtts();
  window.askMeOpen();
}

export const ask: Feature = {
  tag: 'ask',
  load() {
    publish({ ASK, askAtts, ...clicks });
    takeQuestions(askAboutLine);
    followCorrections();
    followKeys();
    tellLongPastes(byId<HTMLTextAreaElement>('akQ')!);
    takeScreenshots();
  },
};
