import { sep } from 'node:path';
import { fileURLToPath } from 'node:url';
import { shell } from 'electron';

/** Anything else could start a program. */
const HANDED_OVER = ['http:', 'https:', 'mailto:'];

/** Opens web and mail addresses in the system's programs. */
export function openOutside(address: string): void {
  const protocol = URL.canParse(address) ? new URL(address).protocol : '';
  if (HANDED_OVER.includes(protocol))
    shell.openExternal(address).catch((error) => console.error(`[links] could not open ${address}:`, error.message));
  else console.warn(`[links] refused to open ${address}`);
}

/** Windows does not tell C: from c:, and a window's address may have either. */
const comparable = (path: string) => (process.platform === 'win32' ? path.toLowerCase() : path);

/** The bridge goes with the window, so only the page's own files may come into it. */
export function isOwnFile(address: string, folder: string): boolean {
  try {
    const url = new URL(address);
    return url.protocol === 'file:' && !url.host && comparable(fileURLToPath(url)).startsWith(comparable(folder + sep));
  } catch {
    return false;
  }
}
