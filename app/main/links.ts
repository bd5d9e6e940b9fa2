import { sep } from 'node:path';
import { fileURLToPath } from 'node:url';
import { shell } from 'electron';

/** The kinds of address that are opened outside the application. Any other kind could start a program. */
const HANDED_OVER = ['http:', 'https:', 'mailto:'];

/** Opens web and mail addresses in the system's programs. */
export function openOutside(address: string): void {
  const url = URL.canParse(address) ? new URL(address) : undefined;
  // Opens the address as it was read here: the system might take the given text for something else.
  if (url && HANDED_OVER.includes(url.protocol))
    shell.openExternal(url.href).catch((error) => console.error(`[links] could not open ${address}:`, error.message));
  else console.warn(`[links] refused to open ${address}`);
}

/** Windows does not tell C: from c:, and a window's address may have either. */
const comparable = (path: string) => (process.platform === 'win32' ? path.toLowerCase() : path);

/** Whether an address leads to a file in this folder. */
export function isOwnFile(address: string, folder: string): boolean {
  try {
    return comparable(fileURLToPath(address)).startsWith(comparable(folder + sep));
  } catch {
    return false;
  }
}
