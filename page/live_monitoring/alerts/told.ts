/** What the trader was notified of. The application's next start reads the same lines again. */
import { readRecord, writeText } from '../../base/storage';
import type { LiveAlert } from '../state';

const KEY = 'qv_live_told';
const MAX = 200;
/** Of each problem, so many times at which it came: the next start reads no more than a day or two. */
const MAX_TIMES = 50;

const nameOf = ({ sev, key }: LiveAlert): string => `${sev} ${key}`;

/** An earlier version kept one time. */
const timesIn = (kept: unknown): number[] => [kept ?? []].flat() as number[];

/** Of this very problem, not of an earlier one or one that a clock gone wrong has left in the future. */
const isOf = ({ first, last }: LiveAlert, at: number): boolean => at >= first && at <= last;

export const wasTold = (alert: LiveAlert): boolean =>
  timesIn(readRecord(KEY)?.[nameOf(alert)]).some((at) => isOf(alert, at));

export function noteTold(alert: LiveAlert): void {
  const { [nameOf(alert)]: kept, ...others } = readRecord(KEY) ?? {};
  const latest = Object.entries(others).slice(1 - MAX);
  const times = [...timesIn(kept).filter((at) => !isOf(alert, at)), alert.last].slice(-MAX_TIMES);
  writeText(KEY, JSON.stringify(Object.fromEntries([...latest, [nameOf(alert), times]])));
}
