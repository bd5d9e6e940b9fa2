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
