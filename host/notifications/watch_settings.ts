import { join } from 'node:path';
import { app } from 'electron';
import type { WatchSettings } from '../../bridge/records';
import { readStore, writeStore } from '../store';

const file = (): string => join(app.getPath('userData'), 'live_monitor.json');

let settings: WatchSettings | undefined;

/** What the trader has chosen for the Live Monitor. */
export const watchSettings = (): WatchSettings => (settings ??= readStore<WatchSettings>(file(), {}));

/** What cannot be written holds until the application ends. */
export function saveWatchSettings(changes: WatchSettings): WatchSettings {
  settings = { ...watchSettings(), ...changes };
  try {
    writeStore(file(), settings);
  } catch (error) {
    console.warn('[LiveMonitor] the settings could not be saved:', error);
  }
  return settings;
}
