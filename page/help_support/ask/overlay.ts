/** Zud Or lies over the pages and over the Manual. Whoever is signed in finds the form, else a notice says what to do. */
import { showCover } from '../../base/cover';
import { byId } from '../../base/dom';
import { hookable } from '../../base/hookable';
import { offerTerminals } from './logs';
import { askHelp, type Reply } from './service';
import { ASK } from './state';

const SIGN_IN = 'Sign in to use Zud Or: Settings, About, Profile. Then open it again.';
const NOT_CONFIRMED = 'Your sign-in could not be confirmed. Restart the App and try again.';
const UNREACHED = 'Zud Or could not be reached. Check the internet connection and open it again.';

const cover = () => byId('askme')!;
const isOpen = (): boolean => cover().classList.contains('show');

/** Open, with no dialog above it. */
export const isInUse = (): boolean => isOpen() && !cover().inert;
export const showsForm = (): boolean => !byId('akForm')!.hidden;

function showNotice(text: string): void {
  byId('akNoticeText')!.textContent = text;
  byId('akNotice')!.hidden = false;
  byId('akForm')!.hidden = true;
}

function showForm(): void {
  byId('akNotice')!.hidden = true;
  byId('akForm')!.hidden = false;
  if (!cover().contains(document.activeElement)) byId('akQ')!.focus({ preventScroll: true });
  void offerTerminals();
}

/** After one success, a failure changes nothing: the next question tells it. */
async function checkStatus(): Promise<void> {
  if (!window.ULVR?.session?.token) return showNotice(SIGN_IN);
  if (ASK.status) showForm();
  const reply: Partial<Reply> = await askHelp('status').catch(() => ({}));
  if (reply.body && reply.body.success !== false) {
    ASK.status = reply.body;
    byId('akPriv')!.textContent = String(reply.body.privacy ?? '');
    showForm();
  } else if (!ASK.status) showNotice(reply.status === 401 ? NOT_CONFIRMED : UNREACHED);
}

function setOpen(open: boolean): void {
  cover().classList.toggle('show', open);
  showCover('askme', 'askTopbarBtn', open);
}

export const askMeOpen = hookable(() => {
  window.seatClose();
  setOpen(true);
  cover().scrollTop = 0;
  void checkStatus();
});

export const askMeClose = hookable(() => setOpen(false));

/** Leaves for a section; in the current one, the page stays as it was. */
export function askMeGo(target: string, workspace: string): void {
  window.askMeClose();
  if (!byId('page-help')!.hidden) window.helpClose();
  if (window.__activeWs !== workspace) window.hmNav(target);
}
