/** Keeps copies of unsaved work: a crash or a power cut asks nobody before the page goes. */
import { followUse } from './in_use';
import { emptyForNow, readRecord, writeText } from './storage';
import { showLastingToast } from './toast';
import { hasAgreedToLeave, unsavedWork } from './unsaved';

/** For changes without typing, such as a row that is added. */
const EVERY = 10_000;
/** A number counts as whole once nobody has typed for this long. A copy of half of 1234 would bring back 12. */
const REST = 1000;
/** Typing that goes on for this long without a rest is a long text, of which half is better than nothing. */
const LONG = 30_000;
/** A page that lives for this long with its copy has not failed because of it. */
const WELL = 500;

/** Whether work is back and nobody has been told. */
let isNews = false;

/** Whoever misses this may do the same work again, on top of the old one. All that is back stands in one message. */
function tellWhatIsBack(): void {
  const work = isNews ? unsavedWork() : [];
  isNews = false;
  if (work.length) showLastingToast(['Your work is back.', ...work.map(({ what, how }) => `${what} ${how}`)].join(' '));
}

/** Calls `keep` again and again, but not while a field holds half a number. */
function keepWhenWhole(keep: () => void): void {
  /** While somebody types in a field, there is no copy before this time. */
  let notBefore = 0;
  /** Whoever fills field after field never rests: a copy that is due is taken between two fields. */
  let isDue = false;
  let resting: ReturnType<typeof setTimeout> | undefined;
  const finish = () => {
    notBefore = 0;
    // The page itself follows a change first.
    if (isDue) setTimeout(keep);
    isDue = false;
  };
  const type = () => {
    notBefore ||= Date.now() + LONG;
    clearTimeout(resting);
    resting = setTimeout(() => {
      isDue = true;
      finish();
    }, REST);
  };
  // Both listen in the capture phase: an event that code raises need not bubble.
  addEventListener('input', type, true);
  // The field is left, or a held arrow key has made one more step.
  addEventListener('change', finish, true);
  setInterval(() => {
    isDue = true;
    if (Date.now() >= notBefore) finish();
  }, EVERY);
}

/**
 * Stores what `unsaved` returns, until that is saved or the user has let it go. After a crash, the next start hands it
 * to `bringBack`. The returned function brings the copy up to date at once.
 */
export function keepCopy<Work extends object>(
  key: string,
  unsaved: () => Work | false,
  bringBack: (work: Work) => void,
): () => void {
  /** What is stored; empty while nothing is unsaved, and undefined while the host alone has the copy. */
  let kept: string | undefined = '';
  let isLetGo = false;
  const keep = () => {
    const work = !isLetGo && unsaved();
    const copy = work ? JSON.stringify(work) : '';
    if (copy !== kept && writeText(key, copy)) kept = copy;
  };
  keepWhenWhole(keep);
  addEventListener('pagehide', () => {
    // For good: without Electron, the page runs on until the browser has ended, and would store the work again.
    isLetGo = hasAgreedToLeave();
    keep();
  });
  const copy = readRecord(key);
  if (copy) {
    // Emptied first: a page that a copy makes fail would fail at every start.
    emptyForNow(key);
    kept = undefined;
    setTimeout(keep, WELL);
    bringBack(copy as Work);
    // After a power cut, the application may start with the computer, long before somebody is there to read.
    isNews = true;
    followUse(window, tellWhatIsBack);
    // A screen reader moves the focus without a key that the page would see.
    addEventListener('focusin', tellWhatIsBack);
  }
  return keep;
}
