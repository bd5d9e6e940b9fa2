import type { LiveState, Reading } from '../state';

const newReading = (): Reading => ({
  latest: 0,
  journal: 0,
  loading: 0,
  requests: [],
  deals: [],
  entry: { engine: '', book: '', sym: '' },
  families: {},
  moveReason: '',
  leaving: [],
});

export function readingOf({ readings }: LiveState, terminalId: string, history: boolean): Reading {
  const key = `${terminalId}|${history}`;
  let reading = readings.get(key);
  if (!reading) {
    reading = newReading();
    readings.set(key, reading);
  }
  return reading;
}

/** Notes that watching has brought lines of that day's log. */
export function noteWatched(live: LiveState, terminalId: string, day: string): void {
  const reading = readingOf(live, terminalId, false);
  if (day && (!reading.since || day < reading.since)) reading.since = day;
}

/** Whether the host still reads what a terminal logged before: that may end what looks like a problem. */
export const isBehind = ({ readings }: LiveState, terminalId: string): boolean =>
  Boolean(readings.get(`${terminalId}|false`)?.loading);

/** A day that was loaded by hand says nothing of the days after. */
export const isWatched = (live: LiveState, terminalId: string, day: string): boolean =>
  day >= (readingOf(live, terminalId, false).since ?? '');

/** It has not run since an earlier day, perhaps for months, and what its last log tells is of that day. */
export const isSilent = ({ readings }: LiveState, terminalId: string): boolean =>
  !readings.get(`${terminalId}|false`)?.latest;
