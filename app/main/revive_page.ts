import { type BrowserWindow, Notification } from 'electron';
import { APP_NAME } from './about';

/** Longer than the page needs to fail again for the same reason. */
const PAUSE = 60_000;

/** Tells it in the page, and to whoever does not look at it. */
function tell(window: BrowserWindow, body: string): void {
  if (Notification.isSupported()) new Notification({ title: APP_NAME, body }).show();
  window.webContents
    .executeJavaScript(`showToast(${JSON.stringify(body)}, 'rd')`)
    .catch((error) => console.error('[window] the page could not tell of its end:', error.message));
}

/** Alerts run in the page, so it is loaded again when its process dies. */
export function reviveDeadPage(window: BrowserWindow): void {
  let last = 0;
  window.webContents.on('render-process-gone', (_event, { reason, exitCode }) => {
    if (reason === 'clean-exit') return;
    const pause = Date.now() - last < PAUSE ? PAUSE : 0;
    last = Date.now() + pause;
    console.error(`[window] the page's process has ended (${reason}, code ${exitCode}); loading it again`);
    setTimeout(() => {
      if (window.isDestroyed()) return;
      window.webContents.once('did-finish-load', () =>
        tell(window, 'The page had stopped working and was loaded again. What was not saved in it is gone.'),
      );
      window.webContents.reload();
    }, pause);
  });
}
