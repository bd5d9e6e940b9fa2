import { readdirSync, readFileSync, realpathSync, statSync } from 'node:fs';
import { join } from 'node:path';

export function isFolder(path: string): boolean {
  try {
    return statSync(path).isDirectory();
  } catch {
    return false;
  }
}

/** Full paths; none when the folder is missing or cannot be listed. */
export function entriesOf(folder: string): string[] {
  try {
    return readdirSync(folder).map((name) => join(folder, name));
  } catch {
    return [];
  }
}

/** With symbolic links resolved. */
export function realPath(path: string): string {
  try {
    return realpathSync.native(path);
  } catch {
    return path;
  }
}

/** Milliseconds, or 0. */
export function changedAt(path: string): number {
  try {
    return statSync(path).mtimeMs;
  } catch {
    return 0;
  }
}

/** Terminals write UTF-16, other programs UTF-8; only the right reading of a Windows path has Latin letters. */
export function readPathFile(file: string): string {
  try {
    const bytes = readFileSync(file);
    const text = bytes.toString('utf16le');
    return (/[a-z]/i.test(text) ? text : bytes.toString('utf8')).replace(/[\uFEFF\0]/g, '').trim();
  } catch {
    return '';
  }
}
