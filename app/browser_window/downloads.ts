import { EventEmitter } from 'node:events';
import type { Browser } from './browser';
import { emitted } from './emitted';
import { session } from './session';

/** Tells the session's listeners of each download. Without a question nobody cancels one: it is done, or it failed. */
export async function followDownloads(browser: Browser): Promise<void> {
  const running = new Map<string, EventEmitter>();
  browser.on('Browser.downloadWillBegin', ({ guid, url }) => {
    const item = Object.assign(new EventEmitter(), { getURL: () => url as string });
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
