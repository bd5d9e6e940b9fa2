import { session } from 'electron';
import { answer } from '../../bridge/host';
import type { DownloadEnd } from '../../bridge/records';
import { removeHalfFile } from './half_file';

/**
 * Elsewhere every system asks, on Linux only when told to. The names that are documented for "properties" have no effect
 * on a download: its options are read as the number that they would become.
 */
const ASK_BEFORE_REPLACING = 8 as unknown as Electron.SaveDialogOptions['properties'];

/** The page cannot see whether a file that it offers is ever written. */
export function qvRegisterDownloadIpc(): void {
  const asked = new Map<string, (end: DownloadEnd) => void>();
  session.defaultSession.on('will-download', (_event, item) => {
    const address = item.getURL();
    const begun = Date.now();
    // Else the title is the address.
    item.setSaveDialogOptions({ title: `Save ${item.getFilename()}`, properties: ASK_BEFORE_REPLACING });
    const tell = (end: DownloadEnd) => {
      asked.get(address)?.(end);
      asked.delete(address);
    };
    item.once('done', (_done, state) => {
      tell(state);
      if (state === 'interrupted') void removeHalfFile(item.getSavePath(), item.getTotalBytes(), begun);
    });
    // What could be taken up again is not "done", and nobody takes it up.
    item.on('updated', (_updated, state) => {
      if (state !== 'interrupted') return;
      tell(state);
      item.cancel();
    });
  });
  answer('qvDownloads', { end: (address) => new Promise((tell) => asked.set(address, tell)) });
}
