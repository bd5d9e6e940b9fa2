/** What the trader has put away. The application's next start reads the same lines again. */
import { readRecord, writeText } from '../../base/storage';
import type { LiveAlert, LiveState } from '../state';

const KEY = 'qv_live_handled';
const MAX = 500;

/** By problem and first time, the last time at which it was told. */
type Stored = Record<string, number>;

const nameOf = ({ first, key }: LiveAlert): string => `${first} ${key}`;

export function noteHandled(alerts: readonly LiveAlert[]): void {
  const stored = { ...readRecord(KEY), ...Object.fromEntries(alerts.map((alert) => [nameOf(alert), alert.last])) };
  writeText(KEY, JSON.stringify(Object.fromEntries(Object.entries(stored).slice(-MAX))));
}

export function readHandled(): LiveState['handled'] {
  const handled: LiveState['handled'] = new Map();
  for (const [name, last] of Object.entries((readRecord(KEY) ?? {}) as Stored)) {
    const [, first, key = ''] = /^(\d+) (.*)$/.exec(name) ?? [];
    handled.set(key, [...(handled.get(key) ?? []), { first: Number(first), last }]);
  }
  return handled;
}

/** Whether a problem that a line of that time tells of had been put away before this start. */
export const wasHandled = ({ handled }: LiveState, key: string, time: number): boolean =>
  handled.get(key)?.some(({ first, last }) => time >= first && time <= last) ?? false;
