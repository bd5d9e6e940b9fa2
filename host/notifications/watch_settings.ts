import { join } from 'node:path';
import { app } from 'electron';
import type { WatchSettings } from '../../bridge/records';
import { keepStore, readStore } from '../store';

const file = (): string => join(app.getPath('userData'), 'live_monitor.json');

const LOST =
  'Your settings for the Live Monitor could not be read. It watches every terminal again, and mails critical alerts.';

/** A list of terminals in another form counts as not chosen. The switches are taken as the file has them. */
function readSettings(): WatchSettings {
  const { terminals, ...switches } = readStore<Record<string, unknown>>(file(), {}, LOST);
  const isListOfIds = Array.isArray(terminals) && terminals.every((id) => typeof id === 'string');
  return isListOfIds ? { ...switches, terminals } : switches;
}

let settings: WatchSettings | undefined;

/** What the trader has chosen for the Live Monitor. */
export const watchSettings = (): WatchSettings => (settings ??= readSettings());

export function saveWatchSettings(changes: WatchSettings): WatchSettings {
  settings = { ...watchSettings(), ...changes };
  keepStore(file(), settings, 'Your settings for the Live Monitor');
  return settings;
}
