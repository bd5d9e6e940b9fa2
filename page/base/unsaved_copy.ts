/** Keeps copies of unsaved work: a crash or a power cut asks nobody before the page goes. */
import { emptyForNow, readRecord, writeText } from './storage';
import { showLastingToast } from './toast';
import { hasAgreedToLeave, unsavedWork } from './unsaved';

const EVERY = 10_000;
/** A page that lives for this long with its copy has not failed because of it. */
const WELL = 500;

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
  const keep = () => {
    const work = unsaved();
    const copy = work ? JSON.stringify(work) : '';
    if (copy !== kept && writeText(key, copy)) kept = copy;
  };
  setInterval(keep, EVERY);
  addEventListener('pagehide', () => (hasAgreedToLeave() ? writeText(key, '') : keep()));
  const copy = readRecord(key);
  if (copy) {
    // Emptied first: a page that a copy makes fail would fail at every start.
    emptyForNow(key);
    kept = undefined;
    setTimeout(keep, WELL);
    bringBack(copy as Work);
    // Whoever misses it may do the same work again, on top of the old one. All that is back stands in one message.
    showLastingToast(['Your work is back.', ...unsavedWork().map(({ what, how }) => `${what} ${how}`)].join(' '));
  }
  return keep;
}
