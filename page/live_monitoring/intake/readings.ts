import type { LiveState, Reading } from '../state';

const newReading = (): Reading => ({
  latest: 0,
  loading: 0,
  requests: [],
  deals: [],
  entry: { engine: '', book: '' },
  families: {},
  moveReason: '',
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

/** Nothing new has come from it: it may not have run for months, and what its last log tells is of that day. */
export const isSilent = ({ readings }: LiveState, terminalId: string): boolean =>
  !readings.get(`${terminalId}|false`)?.latest;
