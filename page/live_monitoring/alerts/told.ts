/** What the trader was notified of. The application's next start reads the same lines again. */
import { readRecord, writeText } from '../../base/storage';
import type { LiveAlert } from '../state';

const KEY = 'qv_live_told';
const MAX = 200;

const nameOf = ({ sev, key }: LiveAlert): string => `${sev} ${key}`;

/** Of this very problem, not of an earlier one or one that a clock gone wrong has left in the future. */
export function wasTold(alert: LiveAlert): boolean {
  const at = Number(readRecord(KEY)?.[nameOf(alert)]);
  return at >= alert.first && at <= alert.last;
}

export function noteTold(alert: LiveAlert): void {
  const { [nameOf(alert)]: _, ...others } = readRecord(KEY) ?? {};
  const latest = Object.entries(others).slice(1 - MAX);
  writeText(KEY, JSON.stringify(Object.fromEntries([...latest, [nameOf(alert), alert.last]])));
}
