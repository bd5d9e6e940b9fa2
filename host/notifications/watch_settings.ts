import { join } from 'node:path';
import { app } from 'electron';
import type { WatchSettings } from '../../bridge/records';
import { keepStore, readStore } from '../store';

const file = (): string => join(app.getPath('userData'), 'live_monitor.json');

const LOST =
  'Your settings for the Live Monitor could not be read. It watches every terminal again, and mails critical alerts.';

const isSwitch = (value: unknown): boolean => typeof value === 'boolean';
const isListOfIds = (value: unknown): boolean => Array.isArray(value) && value.every((id) => typeof id === 'string');

const CHECKS: Record<keyof WatchSettings, (value: unknown) => boolean> = {
  auto: isSwitch,
  email: isSwitch,
  login: isSwitch,
  terminals: isListOfIds,
};

/** What has another form than the Live Monitor writes counts as not chosen. */
function readSettings(): WatchSettings {
  const stored = Object.entries(readStore<Record<string, unknown>>(file(), {}, LOST));
  return Object.fromEntries(stored.filter(([name, value]) => CHECKS[name as keyof WatchSettings]?.(value) ?? true));
}

let settings: WatchSettings | undefined;

/** What the trader has chosen for the Live Monitor. */
export const watchSettings = (): WatchSettings => (settings ??= readSettings());

export function saveWatchSettings(changes: WatchSettings): WatchSettings {
  settings = { ...watchSettings(), ...changes };
  keepStore(file(), settings, 'Your settings for the Live Monitor');
  return settings;
}
