import { session } from 'electron';
import { answer } from '../../bridge/host';
import type { DownloadEnd } from '../../bridge/records';

/** The page cannot see whether a file that it offers is ever written. */
export function qvRegisterDownloadIpc(): void {
  const asked = new Map<string, (end: DownloadEnd) => void>();
  session.defaultSession.on('will-download', (_event, item) => {
    const tell = (end: DownloadEnd) => {
      asked.get(item.getURL())?.(end);
      asked.delete(item.getURL());
    };
    item.once('done', (_done, state) => tell(state));
    // What could be taken up again is not "done", and nobody takes it up.
    item.on('updated', (_updated, state) => {
      if (state !== 'interrupted') return;
      tell(state);
      item.cancel();
    });
  });
  answer('qvDownloads', { end: (address) => new Promise((tell) => asked.set(address, tell)) });
}
