import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { app } from 'electron';

/** A missing, unreadable or damaged file reads as an empty record. */
export function readSettings(name: string): Record<string, unknown> {
  try {
    const value = JSON.parse(readFileSync(join(app.getPath('userData'), name), 'utf8'));
    return typeof value === 'object' && value ? value : {};
  } catch {
    return {};
  }
}

export function writeSettings(name: string, value: Record<string, unknown>): void {
  const file = join(app.getPath('userData'), name);
  mkdirSync(dirname(file), { recursive: true });
  writeFileSync(file, JSON.stringify(value, null, 1));
}
