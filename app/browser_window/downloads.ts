import { EventEmitter } from 'node:events';
import type { Browser } from './browser';
import { emitted } from './emitted';
import { session } from './session';

type Offered = 'getURL' | 'getFilename' | 'getSavePath' | 'getTotalBytes' | 'setSaveDialogOptions';

/**
 * One download. It names no path: the browser asks nobody where to save, and itself removes what it could not finish.
 */
class DownloadItem extends EventEmitter implements Pick<Electron.DownloadItem, Offered> {
  constructor(
    private readonly url: string,
    private readonly suggestedFilename: string,
  ) {
    super();
  }
  getURL = () => this.url;
  getFilename = () => this.suggestedFilename;
  getSavePath = () => '';
  getTotalBytes = () => 0;
  setSaveDialogOptions(): void {}
}

/**
 * Tells the session's listeners of each download. Nobody is asked where to save, so nobody cancels a download: it ends
 * as "completed" or as "interrupted".
 */
export async function followDownloads(browser: Browser): Promise<void> {
  const running = new Map<string, DownloadItem>();
  browser.on('Browser.downloadWillBegin', ({ guid, url, suggestedFilename }) => {
    const item = new DownloadItem(url, suggestedFilename);
    running.set(guid, item);
    session.defaultSession.emit('will-download', emitted(), item);
  });
  browser.on('Browser.downloadProgress', ({ guid, state }) => {
    if (state === 'inProgress') return;
    running.get(guid)?.emit('done', emitted(), state === 'completed' ? state : 'interrupted');
    running.delete(guid);
  });
  await browser.send('Browser.setDownloadBehavior', { behavior: 'default', eventsEnabled: true });
}
